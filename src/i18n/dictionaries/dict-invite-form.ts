/**
 * Provides the English and Persian labels, examples and error messages of an invitation form; the
 * sample number 0912 345 6789 fits the stated rule, with 4 + 3 + 4 = 11 digits and a leading 09.
 */
export const inviteFormEn = {
  'invite.field.name': 'Full name',
  'invite.field.namePh': 'e.g. Sara Karimi',
  'invite.field.phone': 'Mobile number',
  'invite.field.phonePh': 'e.g. 0912 345 6789',
  'invite.err.name': 'Enter their name.',
  'invite.err.phone': 'The mobile number must be 11 digits and start with 09.',
  'invite.err.phoneRequired': 'Enter their phone number.',
  'invite.err.doors': 'Select at least one door.',
  'invite.kind.only': 'Access type: Guest',
}

/**
 * An empty number and a malformed one have separate messages, phoneRequired and phone, in both
 * languages. The digits in the Persian example and rule are Persian ones, so a change to the
 * number format must be made in both scripts.
 */
export const inviteFormFa: Record<keyof typeof inviteFormEn, string> = {
  'invite.field.name': 'نام و نام خانوادگی',
  'invite.field.namePh': 'مثلاً سارا کریمی',
  'invite.field.phone': 'شماره موبایل',
  'invite.field.phonePh': 'مثلاً ۰۹۱۲ ۳۴۵ ۶۷۸۹',
  'invite.err.name': 'نام را وارد کنید.',
  'invite.err.phone': 'شماره موبایل باید ۱۱ رقم باشد و با ۰۹ شروع شود.',
  'invite.err.phoneRequired': 'شماره موبایل را وارد کنید.',
  'invite.err.doors': 'حداقل یک در را انتخاب کنید.',
  'invite.kind.only': 'نوع دسترسی: مهمان',
}
