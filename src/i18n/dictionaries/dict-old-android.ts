import type { TextKey } from './dictionary'

/** Texts that differ up to Android 11, where Bluetooth has no permission of its own: the phone asks for the location. */
export const oldAndroidEn = {
  'ble.entry.blockedTitle': 'Location is not allowed for Zemi',
  'ble.entry.blockedMessage':
    'On this phone, Bluetooth needs the location permission. Allow it so your door opens when you’re near, without waiting for a connection.',

  'unlock.err.btPermission':
    'On this phone, Bluetooth needs the location permission. Grant it in Settings and try again.',

  'addDevice.permDenied': 'Location permission needed',
  'addDevice.permDeniedHint':
    'On this phone, Bluetooth needs the location permission. Allow it so the app can find your Zemi Hub.',
  'keypad.add.permHint':
    'On this phone, Bluetooth needs the location permission. Allow it so the app can find the keypad.',
} satisfies Partial<Record<TextKey, string>>

export const oldAndroidFa: Record<keyof typeof oldAndroidEn, string> = {
  'ble.entry.blockedTitle': 'دسترسی موقعیت مکانی برای زیمی داده نشده است',
  'ble.entry.blockedMessage':
    'بلوتوث در این گوشی به مجوز موقعیت مکانی نیاز دارد. این مجوز را بدهید تا وقتی نزدیک هستید، در بدون انتظار برای اتصال باز شود.',

  'unlock.err.btPermission':
    'بلوتوث در این گوشی به مجوز موقعیت مکانی نیاز دارد. این مجوز را در تنظیمات فعال کنید و دوباره تلاش کنید.',

  'addDevice.permDenied': 'دسترسی موقعیت مکانی لازم است',
  'addDevice.permDeniedHint':
    'بلوتوث در این گوشی به مجوز موقعیت مکانی نیاز دارد. این مجوز را بدهید تا اپلیکیشن بتواند زیمی هاب شما را پیدا کند.',
  'keypad.add.permHint':
    'بلوتوث در این گوشی به مجوز موقعیت مکانی نیاز دارد. این مجوز را بدهید تا اپلیکیشن بتواند کی‌پد را پیدا کند.',
}
