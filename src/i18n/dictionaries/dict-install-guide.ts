export const installGuideEn = {
  'installGuide.help': 'Need help?',
  'installGuide.helpHint': 'See how to install it on the entrance door',
  'installGuide.title': 'Installation guide',
  'installGuide.sub': 'Install on the entrance door (entryphone / door opener)',
  'installGuide.before': 'Before you start',
  'installGuide.entrance': 'Installation steps',
  'installGuide.power': 'Power supply',
  'installGuide.warning': 'Very important',
  'installGuide.ups': 'Backup power (UPS)',
}

export const installGuideFa: Record<keyof typeof installGuideEn, string> = {
  'installGuide.help': 'به راهنمایی نیاز دارید؟',
  'installGuide.helpHint': 'نحوهٔ نصب روی درب منزل را ببینید',
  'installGuide.title': 'راهنمای نصب',
  'installGuide.sub': 'نصب روی درب منزل (آیفون / درب‌بازکن)',
  'installGuide.before': 'پیش از نصب',
  'installGuide.entrance': 'مراحل نصب',
  'installGuide.power': 'مشخصات منبع تغذیه',
  'installGuide.warning': 'تذکر بسیار مهم',
  'installGuide.ups': 'نصب ماژول برق اضطراری (UPS)',
}
