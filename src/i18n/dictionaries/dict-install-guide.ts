export const installGuideEn = {
  'installGuide.help': 'Need help?',
  'installGuide.helpHint': 'See how to install it on the entrance door',
  'installGuide.title': 'Installation guide',
  'installGuide.sub': 'Install on the entrance door (entryphone / door opener)',
  'installGuide.before': 'Before you start',
  'installGuide.before1': 'Put the device somewhere dry and covered, away from direct sunlight and moisture.',
  'installGuide.before2':
    'For the best Bluetooth range, install it as close as possible to the door or its control board.',
  'installGuide.entrance': 'Installation steps',
  'installGuide.entranceIntro':
    'The device’s output joins the door-opener circuit as an electronic push button.',
  'installGuide.entrance1':
    'Cut the power: for safety, first switch off the power of the entryphone or door-opener panel.',
  'installGuide.entrance2':
    'Connect the wires: wire the device’s COM and NO terminals to the input terminals of the door-opener circuit.',
  'installGuide.entrance3':
    'Power the device: plug the Type\u2011C cable into the device and the 5 V adapter into the wall socket.',
  'installGuide.entrance4': 'Test it: switch the power back on and try the door from the app.',
  'installGuide.entranceParallel':
    'With an electric lock or an actuator, connect COM and NO in parallel with the door-opener circuit.',
  'installGuide.power': 'Power supply',
  'installGuide.powerBody': 'A DC 5 V adapter of at least 1 A, through the Type\u2011C port.',
  'installGuide.partAntenna': 'Antenna — boosts the Bluetooth and Wi\u2011Fi signal',
  'installGuide.partTerminals': 'Output terminals — for the control-circuit wires (COM\u00a0/\u00a0NO)',
  'installGuide.partPower': 'Power port — the device’s power input (Type\u2011C)',
  'installGuide.warning': 'Very important',
  'installGuide.warningBody':
    'The device connects only to the low-voltage control circuit. Never connect 220 V mains or any high voltage to its terminals. Wrong wiring can seriously damage the device or the door’s board, so contact support if you need advice.',
  'installGuide.ups': 'Backup power (UPS)',
  'installGuide.upsBody':
    'Connect the adapter to the UPS input, and the UPS output to the device’s Type\u2011C port.',
}

/**
 * Must stay in step with the English guide in its technical facts, because the Record type
 * compares keys alone. The figures are written in Persian digits: ۵ is 5 volts, ۱ is 1 ampere and
 * ۲۲۰ is 220 volts, so a search for the Latin digits misses them. The 5 volt figure appears in
 * both entrance3 and powerBody, and a change of adapter touches both in each language. COM, NO,
 * UPS, DC and Type‑C stay in Latin letters, with the same non-breaking escapes as in English. Part
 * descriptions use a colon where English has a dash, so splitting at the dash would not work here.
 */
export const installGuideFa: Record<keyof typeof installGuideEn, string> = {
  'installGuide.help': 'به راهنمایی نیاز دارید؟',
  'installGuide.helpHint': 'نحوهٔ نصب روی درب منزل را ببینید',
  'installGuide.title': 'راهنمای نصب',
  'installGuide.sub': 'نصب روی درب منزل (آیفون / درب‌بازکن)',
  'installGuide.before': 'پیش از نصب',
  'installGuide.before1': 'دستگاه را در جایی خشک و سرپوشیده، دور از نور مستقیم آفتاب و رطوبت نصب کنید.',
  'installGuide.before2': 'برای بهترین برد بلوتوث، آن را تا حد امکان نزدیک در یا برد کنترل آن نصب کنید.',
  'installGuide.entrance': 'مراحل نصب',
  'installGuide.entranceIntro': 'خروجی دستگاه مانند یک شستی الکترونیکی در مدار درب‌بازکن قرار می‌گیرد.',
  'installGuide.entrance1': 'قطع برق: برای ایمنی، ابتدا برق آیفون یا پنل درب‌بازکن را قطع کنید.',
  'installGuide.entrance2':
    'اتصال سیم‌ها: ترمینال‌های COM و NO دستگاه را به ترمینال‌های ورودی مدار درب‌بازکن وصل کنید.',
  'installGuide.entrance3':
    'تغذیهٔ دستگاه: کابل Type\u2011C را به دستگاه و آداپتور ۵ ولت را به پریز برق وصل کنید.',
  'installGuide.entrance4': 'آزمایش: برق را دوباره وصل کنید و در را از داخل اپلیکیشن امتحان کنید.',
  'installGuide.entranceParallel':
    'در صورت استفاده از قفل برقی یا عملگر، COM و NO را به‌صورت موازی به مدار درب‌بازکن وصل کنید.',
  'installGuide.power': 'مشخصات منبع تغذیه',
  'installGuide.powerBody': 'آداپتور ۵ ولت DC با جریان حداقل ۱ آمپر، از طریق پورت Type\u2011C.',
  'installGuide.partAntenna': 'آنتن: سیگنال بلوتوث و وای‌فای را تقویت می‌کند',
  'installGuide.partTerminals': 'ترمینال‌های خروجی: محل اتصال سیم‌های مدار فرمان (COM\u00a0/\u00a0NO)',
  'installGuide.partPower': 'پورت تغذیه: ورودی برق دستگاه (Type\u2011C)',
  'installGuide.warning': 'تذکر بسیار مهم',
  'installGuide.warningBody':
    'دستگاه فقط به مدار فرمان با ولتاژ پایین وصل می‌شود. هرگز برق شهر ۲۲۰ ولت یا هیچ ولتاژ بالایی را به ترمینال‌های آن وصل نکنید. سیم‌کشی اشتباه می‌تواند به دستگاه یا برد در آسیب جدی بزند؛ برای راهنمایی با پشتیبانی تماس بگیرید.',
  'installGuide.ups': 'نصب ماژول برق اضطراری (UPS)',
  'installGuide.upsBody': 'آداپتور را به ورودی UPS و خروجی UPS را به پورت Type\u2011C دستگاه وصل کنید.',
}
