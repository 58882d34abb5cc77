import type { TextKey } from './dictionary'

/** Texts that differ in the variant "appstore". */
export const appstoreEn = {
  'login.phone.placeholder': 'Phone number with country code',
  'login.error.phonePrefix': 'Enter the number with its country code.',

  'invite.phone.placeholder': 'Phone number with country code',

  'editProfile.newPhone': 'New phone number with country code',

  'house.address.placeholder': 'Street, city',
} satisfies Partial<Record<TextKey, string>>

export const appstoreFa: Record<keyof typeof appstoreEn, string> = {
  'login.phone.placeholder': 'شماره موبایل با کد کشور',
  'login.error.phonePrefix': 'شماره را با کد کشور وارد کنید.',

  'invite.phone.placeholder': 'شماره موبایل با کد کشور',

  'editProfile.newPhone': 'شماره موبایل جدید با کد کشور',

  'house.address.placeholder': 'خیابان، شهر',
}
