/**
 * Provides the English and Persian texts shown while a Zemi Hub update runs in the background, and
 * when it finishes, fails or is not running. The placeholders {pct}, {name} and {v} are part of
 * the strings and must keep their exact spelling in both languages, since the types check keys and
 * not string contents. With 40 for {pct}, the banner reads "Updating the Zemi Hub… 40%", so the
 * value must come without a percent sign. The English done text also puts its own "v" before {v}:
 * 1.2 becomes "v1.2".
 */
export const fwBackgroundEn = {
  'fw.background': 'Keep using the app',
  'fw.backgroundHint':
    'The update keeps going while you use other parts of the app. Keep the app open and your phone near the Zemi Hub until it finishes.',
  'fw.banner': 'Updating the Zemi Hub… {pct}%',
  'fw.notif.title': 'Updating the Zemi Hub',
  'fw.notif.body': '{pct}% · keep your phone close to it',
  'fw.notif.doneTitle': 'Update complete',
  'fw.notif.doneBody': '“{name}” is now on v{v}.',
  'fw.notif.failTitle': 'Update didn’t finish',
  'fw.notif.failBody': 'Tap to try again.',
  'fw.notif.failBodyCheck': 'Tap to see where the Zemi Hub stands and try again.',
  'fw.notif.channel': 'Zemi Hub update',
  'fw.card.updating': 'Updating, wait a few minutes',
  'fw.err.bluetooth': 'Turn on Bluetooth and try again. The Zemi Hub update needs it.',
  'fw.idle.title': 'No update is running',
  'fw.idle.body': 'Start the update when you are near the Zemi Hub.',
}

/**
 * Persian wording may place a placeholder elsewhere in the sentence, but it needs the same names
 * as the English text. The percent sign here is the Persian ٪, and no letter stands before {v}, so
 * 1.2 shows as plain 1.2. That is why such signs belong in the strings and not in the values
 * passed in.
 */
export const fwBackgroundFa: Record<keyof typeof fwBackgroundEn, string> = {
  'fw.background': 'ادامهٔ کار با برنامه',
  'fw.backgroundHint':
    'وقتی در بخش‌های دیگر برنامه هستید، به‌روزرسانی ادامه دارد؛ تا پایان، برنامه را باز و گوشی را نزدیک زیمی هاب نگه دارید.',
  'fw.banner': 'در حال به‌روزرسانی زیمی هاب… {pct}٪',
  'fw.notif.title': 'در حال به‌روزرسانی زیمی هاب',
  'fw.notif.body': '{pct}٪ · گوشی را نزدیکش نگه دارید',
  'fw.notif.doneTitle': 'به‌روزرسانی تمام شد',
  'fw.notif.doneBody': '«{name}» به نسخهٔ {v} به‌روزرسانی شد.',
  'fw.notif.failTitle': 'به‌روزرسانی کامل نشد',
  'fw.notif.failBody': 'برای تلاش دوباره اینجا بزنید.',
  'fw.notif.failBodyCheck': 'برای دیدن وضعیت زیمی هاب و تلاش دوباره، اینجا بزنید.',
  'fw.notif.channel': 'به‌روزرسانی زیمی هاب',
  'fw.card.updating': 'در حال به‌روزرسانی، چند دقیقه صبر کنید',
  'fw.err.bluetooth': 'بلوتوث را روشن کنید و دوباره تلاش کنید. به‌روزرسانی زیمی هاب به بلوتوث نیاز دارد.',
  'fw.idle.title': 'به‌روزرسانی در حال انجام نیست',
  'fw.idle.body': 'وقتی نزدیک زیمی هاب هستید، به‌روزرسانی را شروع کنید.',
}
