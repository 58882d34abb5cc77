/*
 * Supplies English and Persian wording for the interface texts that ask for phone numbers with a
 * country code, show a general address example, or describe data handling in the privacy policy.
 * The satisfies clause rejects a key that is not in TextKey, while Partial lets the table list
 * just the keys it needs. Unlike a plain type annotation, satisfies keeps the exact key set of
 * appstoreEn, and appstoreFa builds its own type from that set. The import is type-only and is
 * erased when compiled, so it adds no runtime dependency on the dictionary module.
 */
import type { TextKey } from './dictionary'

/** Texts that differ in the variant "appstore". */
export const appstoreEn = {
  'login.phone.placeholder': 'Phone number with country code',
  'login.error.phonePrefix': 'Enter the number with its country code.',

  'invite.phone.placeholder': 'Phone number with country code',

  'editProfile.newPhone': 'New phone number with country code',

  'house.address.placeholder': 'Street, city',

  'privacy.intro':
    'Here you can read which data Zemi handles when you use it, what each item is for, and who gets to see it. Besides the items below, every request carries a random install number made on your phone, the app version and your phone’s operating system, so that your phones can be told apart and problems fixed.',
  'privacy.sms.b':
    'Sign-in codes and invitation links are sent by an outside SMS provider. It receives the phone number only to deliver the message.',
  'privacy.location.b':
    'This version of the app does not use your location: it never asks for it, and no location data is collected, stored or sent. Up to Android 11 the phone itself asks for this permission before an app may use Bluetooth; your location is not read then.',
  'privacy.sharing.b':
    'We never sell your personal data, and we show no advertising. Data goes to third parties only to deliver messages: sign-in codes and invitations through the SMS provider, notifications through the push service of the app platform and Apple’s push notification service. These receive only your phone’s notification token and the text of the notification. Your data serves only this service.',
  'privacy.permissions.b':
    'The app asks for notifications and Bluetooth once you have signed in. Each permission is optional: without it, only what needs it is missing.',
} satisfies Partial<Record<TextKey, string>>

/**
 * Takes its required keys from appstoreEn, so a key added to the English table alone stops
 * compilation until it has a Persian text, and a key missing there is rejected here. The check
 * covers keys, not meaning: when an English privacy statement changes, its Persian sentence must
 * be changed by hand. The privacy keys here also exist in legalFa with different text, for example
 * privacy.sms.b, which speaks of an outside provider here and of one in Iran there, so edits to
 * one table do not carry over to the other.
 */
export const appstoreFa: Record<keyof typeof appstoreEn, string> = {
  'login.phone.placeholder': 'شماره موبایل با کد کشور',
  'login.error.phonePrefix': 'شماره را با کد کشور وارد کنید.',

  'invite.phone.placeholder': 'شماره موبایل با کد کشور',

  'editProfile.newPhone': 'شماره موبایل جدید با کد کشور',

  'house.address.placeholder': 'خیابان، شهر',

  'privacy.intro':
    'در این صفحه می‌خوانید که زیمی هنگام استفاده با چه داده‌هایی سروکار دارد، هر کدام برای چیست و چه کسی آن را می‌بیند. افزون بر موارد زیر، هر درخواست یک شمارهٔ نصب تصادفی که روی گوشی شما ساخته می‌شود، نسخهٔ اپلیکیشن و سیستم‌عامل گوشی را همراه دارد تا گوشی‌های شما از هم شناخته و مشکلات برطرف شوند.',
  'privacy.sms.b':
    'کدهای ورود و لینک‌های دعوت را یک سرویس پیامکی بیرونی ارسال می‌کند. شماره موبایل فقط برای رساندن پیامک در اختیار این سرویس قرار می‌گیرد.',
  'privacy.location.b':
    'این نسخه از اپلیکیشن از موقعیت مکانی استفاده نمی‌کند: هرگز آن را نمی‌خواهد و هیچ دادهٔ مکانی جمع‌آوری، ذخیره یا ارسال نمی‌شود. فقط تا اندروید ۱۱ خود گوشی این مجوز را برای استفاده از بلوتوث می‌خواهد؛ در این مورد موقعیت شما خوانده نمی‌شود.',
  'privacy.sharing.b':
    'داده‌های شخصی شما را هرگز نمی‌فروشیم و تبلیغ نشان نمی‌دهیم. داده‌ها فقط برای رساندن پیام به شخص ثالث می‌رسد: کدهای ورود و دعوت‌ها از راه سرویس پیامکی، و اعلان‌ها از راه سرویس اعلان پلتفرم اپلیکیشن و سرویس اعلان اپل. این سرویس‌های اعلان فقط توکن اعلان گوشی و متن اعلان را دریافت می‌کنند. داده‌های شما فقط در خدمت همین سرویس است.',
  'privacy.permissions.b':
    'اپلیکیشن پس از ورود به حساب، مجوز اعلان‌ها و بلوتوث را می‌خواهد. هر مجوز اختیاری است و بدون آن فقط قابلیتی که به آن نیاز دارد در دسترس نیست.',
}
