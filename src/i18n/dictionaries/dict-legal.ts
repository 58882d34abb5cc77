export const legalEn = {
  'privacy.title': 'Privacy policy',
  'privacy.consent.link': 'privacy policy',
  'privacy.consent.pre': 'I have read and accept the ',
  'privacy.consent.post': '.',
  'privacy.intro':
    'Here you can read which data Zemi handles when you use it, what each item is for, and who gets to see it.',
  'privacy.collect.h': 'Account information',
  'privacy.collect.b':
    'When you register, we store your first and last name, your mobile number and, if you choose one, a password. The number identifies your account, and you sign in with it, also by one-time SMS codes. The password is stored only as a hash: nobody can read it, not even we. People who share a door with you see your name.',
  'privacy.activity.h': 'Devices and door activity',
  'privacy.activity.b':
    'We store which locks are linked to your account, and a log of every unlocking and locking: who did it, at which door, when and how. It is there so that you and the owner of the door can look back at who had access, and only the people of that home can see it. When an unlock fails, the app also reports what went wrong and how strong the lock’s signal was, so that we can find the cause.',
  'privacy.invite.h': 'Inviting others',
  'privacy.invite.b':
    'The name and the phone number or e-mail address that you enter for an invitation are used only to create that invitation and to deliver it.',
  'privacy.sms.h': 'SMS delivery',
  'privacy.sms.b':
    'Sign-in codes and invitation links are sent by an SMS provider in Iran. It receives the phone number only to deliver the message.',
  'privacy.location.h': 'Location',
  'privacy.location.b':
    'Hands-free unlocking with the option “After I leave & return” has ended: no door opens by your location any more. The app asks for your location only where this option is still set, to find your home on a map, and works fully without it. Your home location and the zone around it stay on your phone and never reach our servers; the map loads its pictures from a map service, which sees what area you look at. Android asks for the same permission before an app may list the Wi-Fi networks around it, which helps when you set up a device, and up to Android 11 also before it may use Bluetooth; your location is not read then.',
  'privacy.bluetooth.h': 'Bluetooth',
  'privacy.bluetooth.b':
    'Bluetooth finds the lock near you and unlocks it directly. We don’t collect or send any data about the other Bluetooth devices around you.',
  'privacy.biometric.h': 'Face ID / fingerprint',
  'privacy.biometric.b':
    'Your face or fingerprint is checked by your phone’s operating system. The app is told only “yes” or “no”; it never sees or stores face or fingerprint data.',
  'privacy.security.h': 'How your data is protected',
  'privacy.security.b':
    'Everything that the app and our servers send each other is encrypted on the way. Your unlock keys are made inside your phone’s secure hardware and never leave it. The tokens that keep you signed in stay in your phone’s secure storage.',
  'privacy.errors.h': 'Error reports',
  'privacy.errors.b':
    'When the app runs into a technical error, it sends a report to our own server: the type of your device, the app version, your account number and a technical description of the error. The report holds no phone number, no name and no access keys, and is deleted after 30 days at the latest.',
  'privacy.sharing.h': 'What we never do',
  'privacy.sharing.b':
    'We never sell your personal data, and we show no advertising. Nothing goes to third parties except what it takes to deliver a message: SMS as described above, and notifications through the push service of your phone’s system, which receives the phone’s notification token and the text. Your data serves only this service.',
  'privacy.permissions.h': 'Permissions',
  'privacy.permissions.b':
    'The app asks for notifications and Bluetooth once you have signed in, and for your location only where a feature needs it. Each permission is optional: without it, only what needs it is missing.',
  'privacy.contact.h': 'Your rights and contact',
  'privacy.contact.b':
    'You can delete your account in the app under Settings → Edit profile → Delete account. This removes the account and your access to every door, and your keypad codes stop working. What stays is your name in the door history of your former homes and on your old keypad codes (your number, if you had set no name), and your shop orders, which we keep for accounting. To have your data corrected, contact us through our web site: {url}',

  'terms.title': 'Terms of service',
  'terms.consent.link': 'terms of service',
  'terms.consent.mid': ' and the ',
  'terms.consent.error': 'Accept the terms to continue',
}

/**
 * Persian puts the verb last, so pre holds just the word for "I" and post carries "have read and
 * accept", with its leading space separating it from the link. A translation must therefore fit
 * the joined sentence, not the single fragment. Limits such as 30 days and Android 11 appear in
 * Persian digits and need the same edits as in English. In the contact text, {url} must remain as
 * written, and the arrows of the menu path point left to follow the reading direction. Many words
 * contain an invisible zero-width non-joiner, and stripping it would wrongly join their letters.
 */
export const legalFa: Record<keyof typeof legalEn, string> = {
  'privacy.title': 'سیاست حریم خصوصی',
  'privacy.consent.link': 'سیاست حریم خصوصی',
  'privacy.consent.pre': 'من ',
  'privacy.consent.post': ' را مطالعه کرده‌ام و می‌پذیرم.',
  'privacy.intro':
    'در این صفحه می‌خوانید که زیمی هنگام استفاده با چه داده‌هایی سروکار دارد، هر کدام برای چیست و چه کسی آن را می‌بیند.',
  'privacy.collect.h': 'اطلاعات حساب کاربری',
  'privacy.collect.b':
    'هنگام ثبت‌نام، نام و نام خانوادگی، شماره موبایل و، اگر تعیین کنید، رمز عبور شما را ذخیره می‌کنیم. شماره موبایل، حساب شما را مشخص می‌کند و با آن وارد می‌شوید؛ با کد یک‌بارمصرف پیامکی هم می‌توانید وارد شوید. رمز عبور فقط به‌صورت هش ذخیره می‌شود و هیچ‌کس، حتی ما، نمی‌تواند آن را بخواند. کسانی که با شما به یک در دسترسی دارند، نام شما را می‌بینند.',
  'privacy.activity.h': 'دستگاه‌ها و فعالیت درها',
  'privacy.activity.b':
    'فهرست قفل‌های متصل به حساب شما و تاریخچهٔ هر باز و قفل شدن را ذخیره می‌کنیم: چه کسی، کدام در، چه زمانی و چگونه. این تاریخچه برای آن است که شما و مالک در بتوانید دسترسی‌ها را مرور کنید و فقط افراد همان خانه آن را می‌بینند. اگر در باز نشود، اپلیکیشن علت خطا و قدرت سیگنال قفل را هم گزارش می‌کند تا بتوانیم مشکل را پیدا کنیم.',
  'privacy.invite.h': 'دعوت از دیگران',
  'privacy.invite.b':
    'نام و شماره موبایل یا ایمیلی که برای دعوت وارد می‌کنید، فقط برای ساختن و ارسال همان دعوت به کار می‌رود.',
  'privacy.sms.h': 'ارسال پیامک',
  'privacy.sms.b':
    'کدهای ورود و لینک‌های دعوت را یک سرویس پیامکی در ایران ارسال می‌کند. شماره موبایل فقط برای رساندن پیامک در اختیار این سرویس قرار می‌گیرد.',
  'privacy.location.h': 'موقعیت مکانی',
  'privacy.location.b':
    'حالت «بدون لمس» با گزینهٔ «پس از خروج و بازگشت» دیگر وجود ندارد و هیچ دری بر پایهٔ موقعیت مکانی شما باز نمی‌شود. اپلیکیشن موقعیت شما را فقط جایی می‌خواهد که این گزینه از قبل انتخاب شده است، تا خانهٔ شما را روی نقشه پیدا کند، و بدون آن هم کامل کار می‌کند. موقعیت خانه و محدودهٔ اطراف آن روی گوشی شما می‌ماند و هرگز به سرورهای ما نمی‌رسد؛ نقشه تصویرهایش را از یک سرویس نقشه می‌گیرد و آن سرویس می‌بیند کدام محدوده را نگاه می‌کنید. اندروید همین مجوز را برای دیدن فهرست شبکه‌های وای‌فای اطراف، که هنگام راه‌اندازی دستگاه کمک می‌کند، و تا اندروید ۱۱ برای استفاده از بلوتوث هم می‌خواهد؛ در این موارد موقعیت شما خوانده نمی‌شود.',
  'privacy.bluetooth.h': 'بلوتوث',
  'privacy.bluetooth.b':
    'بلوتوث قفل نزدیک شما را پیدا و مستقیم باز می‌کند. هیچ داده‌ای دربارهٔ دستگاه‌های بلوتوثی دیگرِ اطراف شما جمع‌آوری یا ارسال نمی‌کنیم.',
  'privacy.biometric.h': 'تشخیص چهره / اثر انگشت',
  'privacy.biometric.b':
    'چهره یا اثر انگشت شما را سیستم‌عامل گوشی بررسی می‌کند. اپلیکیشن فقط پاسخ «بله» یا «خیر» را می‌گیرد و هرگز دادهٔ چهره یا اثر انگشت را نمی‌بیند و ذخیره نمی‌کند.',
  'privacy.security.h': 'محافظت از داده‌های شما',
  'privacy.security.b':
    'هر چه بین اپلیکیشن و سرورهای ما ردوبدل می‌شود، در مسیر رمزنگاری شده است. کلیدهای باز کردن در، داخل سخت‌افزار امن گوشی شما ساخته می‌شوند و هرگز از آن خارج نمی‌شوند. توکن‌های ورود هم در حافظهٔ امن گوشی می‌مانند.',
  'privacy.errors.h': 'گزارش خطا',
  'privacy.errors.b':
    'وقتی اپلیکیشن با خطای فنی روبه‌رو می‌شود، گزارشی به سرور خود ما می‌فرستد: نوع دستگاه، نسخهٔ اپلیکیشن، شمارهٔ حساب کاربری و شرح فنی خطا. این گزارش شماره موبایل، نام یا کلید دسترسی ندارد و حداکثر پس از ۳۰ روز حذف می‌شود.',
  'privacy.sharing.h': 'آنچه هرگز انجام نمی‌دهیم',
  'privacy.sharing.b':
    'داده‌های شخصی شما را هرگز نمی‌فروشیم و تبلیغ نشان نمی‌دهیم. چیزی به شخص ثالث نمی‌دهیم، جز آنچه برای رساندن پیام لازم است: پیامک‌ها به شرح بالا، و اعلان‌ها از راه سرویس اعلان سیستم گوشی که توکن اعلان گوشی و متن اعلان را دریافت می‌کند. داده‌های شما فقط در خدمت همین سرویس است.',
  'privacy.permissions.h': 'مجوزها',
  'privacy.permissions.b':
    'اپلیکیشن پس از ورود به حساب، مجوز اعلان‌ها و بلوتوث را می‌خواهد و مجوز موقعیت مکانی را فقط جایی که قابلیتی به آن نیاز دارد. هر مجوز اختیاری است و بدون آن فقط قابلیتی که به آن نیاز دارد در دسترس نیست.',
  'privacy.contact.h': 'حقوق شما و تماس با ما',
  'privacy.contact.b':
    'می‌توانید حساب خود را در اپلیکیشن از مسیر «تنظیمات ← ویرایش پروفایل ← حذف حساب کاربری» حذف کنید. با این کار حساب و دسترسی شما به همهٔ درها حذف می‌شود و رمزهای کی‌پد شما از کار می‌افتند. آنچه باقی می‌ماند، نام شما در تاریخچهٔ درهای خانه‌های قبلی‌تان و روی رمزهای قدیمی کی‌پد است (یا شماره‌تان، اگر نامی ثبت نکرده باشید) و سفارش‌های فروشگاه که برای حسابداری نگه می‌داریم. برای اصلاح داده‌های خود، از راه وب‌سایت با ما تماس بگیرید: {url}',

  'terms.title': 'شرایط استفاده',
  'terms.consent.link': 'شرایط استفاده از خدمات',
  'terms.consent.mid': ' و ',
  'terms.consent.error': 'برای ادامه، شرایط استفاده را بپذیرید.',
}
