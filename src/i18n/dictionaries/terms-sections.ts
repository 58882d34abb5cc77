import { config } from '@/platform'
import { faDigits } from '../digits'
import { isolate, ltrIsolate } from '../direction'
import type { AppLang } from '../language'

/** One text in both languages: what is said in one is said in the other. */
export type Both = Record<AppLang, string>

export interface Section {
  title: Both
  /** Stands before the clauses, without a number. */
  lead?: Both
  clauses: (Both | List)[]
}

export interface List {
  items: Both[]
  /** Whether the items carry letters instead of plain bullets. */
  lettered?: boolean
}

const { websiteUrl, supportPhone, supportEmail, postalAddress } = config

// The clauses that both variants of the app share are constants; each variant's order stands at the end.

const acceptance = {
  title: { en: 'Accepting these terms', fa: 'پذیرش این شرایط' },
  minors: {
    en: 'Anyone under 18 may use Zemi only as a member whom the owner of the home has invited. The owner answers for this use.',
    fa: 'افراد زیر ۱۸ سال فقط در صورتی می‌توانند از زیمی استفاده کنند که مالک خانه آن‌ها را به‌عنوان عضو دعوت کرده باشد. مسئولیت این استفاده با مالک است.',
  },
}

const acceptanceWithBuying: Section = {
  title: acceptance.title,
  clauses: [
    {
      en: 'These terms are the contract between you and Zemi for buying and using the Zemi hardware, the app, the web site and the cloud services. You accept them when you register, buy a product, accept an invitation or use any of these in another way. If you do not agree with them, please do not use Zemi.',
      fa: 'این شرایط، قرارداد میان شما و زیمی برای خرید و استفاده از سخت‌افزار زیمی، اپلیکیشن، وب‌سایت و سرویس‌های ابری است. با ثبت‌نام، خرید محصول، پذیرفتن دعوت یا هر استفادهٔ دیگری از آن‌ها، این شرایط را می‌پذیرید. اگر با آن موافق نیستید، لطفاً از زیمی استفاده نکنید.',
    },
    {
      en: 'To buy a product or create an account, you must have the legal capacity to enter into a contract.',
      fa: 'برای خرید محصول یا ساختن حساب کاربری باید اهلیت قانونی بستن قرارداد را داشته باشید.',
    },
    acceptance.minors,
  ],
}

const acceptanceOfUse: Section = {
  title: acceptance.title,
  clauses: [
    {
      en: 'These terms are the contract between you and Zemi for using the Zemi hardware, the app, the web site and the cloud services. You accept them when you register, accept an invitation or use any of these in another way. If you do not agree with them, please do not use Zemi.',
      fa: 'این شرایط، قرارداد میان شما و زیمی برای استفاده از سخت‌افزار زیمی، اپلیکیشن، وب‌سایت و سرویس‌های ابری است. با ثبت‌نام، پذیرفتن دعوت یا هر استفادهٔ دیگری از آن‌ها، این شرایط را می‌پذیرید. اگر با آن موافق نیستید، لطفاً از زیمی استفاده نکنید.',
    },
    {
      en: 'To create an account, you must have the legal capacity to enter into a contract.',
      fa: 'برای ساختن حساب کاربری باید اهلیت قانونی بستن قرارداد را داشته باشید.',
    },
    acceptance.minors,
  ],
}

const product = {
  title: { en: 'What Zemi is', fa: 'زیمی چیست' },
  products: {
    en: 'Zemi is a smart-home system. Its first products serve doors: an entrance opener that is wired beside the entryphone’s release button, an opener for parking gates, and a sensor for doors and windows.',
    fa: 'زیمی یک سیستم خانهٔ هوشمند است. نخستین محصولات آن برای درها هستند: درب‌بازکن ورودی که کنار دکمهٔ درب‌بازکن آیفون سیم‌کشی می‌شود، بازکنندهٔ درِ پارکینگ، و حسگر در و پنجره.',
  },
  use: {
    en: 'With the app you open your doors, see whether they are open, share access with others and look back at who used it. If you turn it on, a door can also unlock hands-free when you come near it, by Bluetooth proximity.',
    fa: 'با اپلیکیشن درها را باز می‌کنید، باز یا بسته بودنشان را می‌بینید، به دیگران دسترسی می‌دهید و رفت‌وآمدها را مرور می‌کنید. اگر این قابلیت را روشن کنید، وقتی نزدیک می‌شوید قفل بدون لمس هم باز می‌شود؛ بر پایهٔ نزدیکی بلوتوث.',
  },
  installation: {
    en: 'The hardware is installed beside your existing equipment and does not replace it: your keys, entryphone and remotes go on working. In a power cut the opener does not work, so always keep a key within reach. A backup power unit is still under development.',
    fa: 'سخت‌افزار کنار تجهیزات فعلی شما نصب می‌شود و جای آن‌ها را نمی‌گیرد: کلید، آیفون و ریموت‌ها مثل قبل کار می‌کنند. هنگام قطع برق، بازکننده کار نمی‌کند؛ پس همیشه کلید در دسترس داشته باشید. واحد برق اضطراری هنوز در دست توسعه است.',
  },
}

const productWithWarranty: Section = {
  title: product.title,
  clauses: [
    product.products,
    product.use,
    product.installation,
    {
      en: 'We promise that our products work as we describe them. The section “Warranty” tells what we do if one does not.',
      fa: 'متعهد می‌شویم که محصولات ما همان‌طور که توصیف کرده‌ایم کار کنند. بخش «گارانتی» می‌گوید اگر محصولی چنین نبود چه می‌کنیم.',
    },
  ],
}

const productWithoutWarranty: Section = {
  title: product.title,
  clauses: [
    product.products,
    product.use,
    product.installation,
    {
      en: 'We promise that our products work as we describe them.',
      fa: 'متعهد می‌شویم که محصولات ما همان‌طور که توصیف کرده‌ایم کار کنند.',
    },
  ],
}

const account: Section = {
  title: { en: 'Your account', fa: 'حساب کاربری شما' },
  clauses: [
    {
      en: 'Each mobile number has one account. You get into it with a code by SMS, with your password or with the biometric lock of your phone.',
      fa: 'هر شماره موبایل یک حساب کاربری دارد. با کد پیامکی، رمز عبور یا قفل بیومتریک گوشی وارد آن می‌شوید.',
    },
    {
      en: 'Your phone is your key. Protect it with a screen lock, and give your codes and your password to nobody.',
      fa: 'گوشی شما کلید شماست. از آن با قفل صفحه محافظت کنید و کدها و رمز عبور خود را به هیچ‌کس ندهید.',
    },
    {
      en: 'If you lose your phone, sign in on another one at once, change your password, and ask the owners of your doors to remove your access for now. If you are the owner, contact our support. Until then, anybody who can unlock the lost phone may be able to open your doors.',
      fa: 'اگر گوشی خود را گم کردید، فوراً با گوشی دیگری وارد شوید، رمز عبور را تغییر دهید و از مالکان درها بخواهید فعلاً دسترسی شما را حذف کنند. اگر خودتان مالک هستید، با پشتیبانی ما تماس بگیرید. تا آن زمان، هر کس بتواند قفل گوشی گم‌شده را باز کند، شاید بتواند درهای شما را هم باز کند.',
    },
    {
      en: 'We advise you to turn on the app lock in the settings. It keeps your doors closed to anybody who gets hold of your unlocked phone.',
      fa: 'توصیه می‌کنیم قفل اپلیکیشن را در تنظیمات روشن کنید تا اگر گوشی شما با صفحهٔ باز به دست کسی افتاد، نتواند درها را باز کند.',
    },
  ],
}

const responsibility: Section = {
  title: { en: 'Your responsibility when you open a door', fa: 'مسئولیت شما هنگام باز کردن در' },
  lead: {
    en: 'This is the most important section of these terms. Please read it with care.',
    fa: 'این مهم‌ترین بخش این شرایط است. لطفاً آن را با دقت بخوانید.',
  },
  clauses: [
    {
      en: 'Opening a door is your decision. Before you open it, make sure that you know who will come in, and that nobody stands in the way of a moving gate.',
      fa: 'باز کردن در تصمیم شماست. پیش از باز کردن مطمئن شوید که می‌دانید چه کسی وارد می‌شود و کسی در مسیر حرکت در نیست.',
    },
    {
      en: 'Closing and locking stay with you. Check that the door has shut behind you, also when a gate is set to close by itself.',
      fa: 'بستن و قفل کردن با شماست. مطمئن شوید که در، پشت سر شما بسته شده است؛ حتی وقتی درِ پارکینگ روی بسته شدن خودکار تنظیم شده باشد.',
    },
    {
      en: 'The app reports a door as opened only after the device has confirmed it. If it tells you that the result is unknown, look at the door before you try again.',
      fa: 'اپلیکیشن فقط پس از تأیید دستگاه اعلام می‌کند که در باز شد. اگر نتیجه نامشخص بود، پیش از تلاش دوباره، خودِ در را ببینید.',
    },
    {
      en: 'From a distance you do not see the door. Open it remotely only when you are sure that it is safe for the people and things beside it.',
      fa: 'از راه دور، در را نمی‌بینید. فقط وقتی از راه دور بازش کنید که مطمئنید برای افراد و وسایل کنار آن خطری ندارد.',
    },
    {
      en: 'Hands-free unlocking opens a door without a touch when your phone comes near it, by Bluetooth proximity. This is not exact: the door may open early, late or while you are inside. This feature is optional, and it is off until you turn it on.',
      fa: 'در حالت بدون لمس، وقتی گوشی شما نزدیک می‌شود، قفل بر پایهٔ نزدیکی بلوتوث خودبه‌خود باز می‌شود. این روش دقیق نیست: ممکن است قفل زودتر، دیرتر یا وقتی داخل خانه هستید باز شود. این قابلیت اختیاری است و تا روشنش نکنید خاموش است.',
    },
    {
      en: 'Zemi is not an insurance. It replaces neither an insurance of your home nor the care that you would take with any key.',
      fa: 'زیمی بیمه نیست و جای بیمهٔ خانه یا مراقبتی را که از هر کلیدی می‌کنید نمی‌گیرد.',
    },
  ],
}

const sharing: Section = {
  title: { en: 'Sharing access and inviting others', fa: 'اشتراک دسترسی و دعوت از دیگران' },
  clauses: [
    {
      en: 'The owner of a home decides who may enter, with which role and for how long.',
      fa: 'مالک خانه تصمیم می‌گیرد چه کسی، با چه نقشی و تا چه زمانی اجازهٔ ورود دارد.',
    },
    {
      en: 'You answer for the people you invite, as you would for anyone to whom you hand a key.',
      fa: 'مسئولیت کسانی که دعوت می‌کنید با شماست؛ درست مثل وقتی که کلید را به کسی می‌دهید.',
    },
    {
      en: 'A guest link works once and for a limited time. Send it only to the person it is meant for.',
      fa: 'لینک مهمان فقط یک بار و تا زمان محدودی کار می‌کند. آن را فقط برای همان کسی بفرستید که برایش ساخته‌اید.',
    },
    {
      en: 'The history records who opened which door, when and how. Tell the people you invite that the others of the home can see this.',
      fa: 'تاریخچه ثبت می‌کند که چه کسی، کدام در را، چه زمانی و چگونه باز کرده است. به کسانی که دعوت می‌کنید بگویید که دیگر افراد خانه آن را می‌بینند.',
    },
    {
      en: 'Remove an access as soon as it is no longer needed. A lock without internet learns of the change only when it is online again or when the app connects to it nearby.',
      fa: 'هر دسترسی را به‌محض این‌که لازم نبود حذف کنید. قفلی که اینترنت ندارد، فقط وقتی از تغییر باخبر می‌شود که دوباره آنلاین شود یا اپلیکیشن از نزدیک به آن وصل شود.',
    },
  ],
}

const technician: Both = {
  en: 'If you order the installation, one of our technicians installs the product and tries it out together with you.',
  fa: 'اگر نصب را سفارش دهید، تکنسین ما محصول را نصب و همراه شما امتحان می‌کند.',
}

const ownEquipment: Both = {
  en: 'The product works together with your own entryphone, door, gate and internet connection. We do not answer for faults of this equipment, nor for equipment that does not suit the product.',
  fa: 'محصول همراه با آیفون، در، درِ پارکینگ و اینترنت خود شما کار می‌کند. مسئولیت خرابی این تجهیزات یا سازگار نبودن آن‌ها با محصول با ما نیست.',
}

const purchase: Section = {
  title: { en: 'Purchase, payment, delivery and installation', fa: 'خرید، پرداخت، تحویل و نصب' },
  clauses: [
    {
      en: 'Your order shows the price, the ways to pay and the time of delivery. Until the product is sent you can cancel the order and get your money back; after delivery you can return the product within the withdrawal period that the law gives you.',
      fa: 'قیمت، روش پرداخت و زمان تحویل در سفارش شما آمده است. تا پیش از ارسال محصول می‌توانید سفارش را لغو کنید و پول خود را پس بگیرید؛ پس از تحویل هم می‌توانید در مهلت انصراف قانونی محصول را برگردانید.',
    },
    technician,
    {
      en: 'You can also install the product yourself with the installation guide in the app. Connect it only to the low-voltage control circuit. The warranty does not cover damage by wrong wiring.',
      fa: 'می‌توانید محصول را با راهنمای نصب داخل اپلیکیشن خودتان نصب کنید. آن را فقط به مدار فرمان ولتاژ پایین وصل کنید. گارانتی، خسارت سیم‌کشی اشتباه را پوشش نمی‌دهد.',
    },
    ownEquipment,
    {
      en: 'You can try the product for one week after delivery. If it does not suit you, return it undamaged within this week and we refund its price.',
      fa: 'می‌توانید محصول را یک هفته پس از تحویل امتحان کنید. اگر مناسب شما نبود، آن را در همین یک هفته سالم برگردانید تا مبلغ آن را پس بدهیم.',
    },
    {
      en: 'Shops and technicians who sell or install our products do so as partners of our sales and installation programme, under an agreement of their own.',
      fa: 'فروشگاه‌ها و تکنسین‌هایی که محصولات ما را می‌فروشند یا نصب می‌کنند، همکار برنامهٔ فروش و نصب ما هستند و قرارداد جداگانه‌ای دارند.',
    },
  ],
}

const installation: Section = {
  title: { en: 'Purchase and installation', fa: 'خرید و نصب' },
  clauses: [
    {
      en: 'Buying the hardware falls under the sales terms published on our web site.',
      fa: 'خرید سخت‌افزار تابع شرایط فروشی است که در وب‌سایت ما منتشر شده است.',
    },
    technician,
    {
      en: 'You can also install the product yourself with the installation guide in the app. Connect it only to the low-voltage control circuit.',
      fa: 'می‌توانید محصول را با راهنمای نصب داخل اپلیکیشن خودتان نصب کنید. آن را فقط به مدار فرمان ولتاژ پایین وصل کنید.',
    },
    ownEquipment,
  ],
}

const warranty: Section = {
  title: { en: 'Warranty', fa: 'گارانتی' },
  clauses: [
    {
      en: 'The hub and the door sensor have a warranty for the period stated on your invoice. If one of them fails in normal use during this time, we repair or replace it.',
      fa: 'هاب و حسگر در، تا مدتی که در فاکتور شما نوشته شده گارانتی دارند. اگر در این مدت با استفادهٔ عادی خراب شوند، آن‌ها را تعمیر یا تعویض می‌کنیم.',
    },
    {
      en: 'Accessories such as adapters, cables and batteries are replaced if they are faulty when you receive them.',
      fa: 'لوازم جانبی مانند آداپتور، کابل و باتری، اگر هنگام تحویل خراب باشند تعویض می‌شوند.',
    },
    {
      en: 'The warranty does not cover damage by wrong wiring, by mains or other high voltage at the terminals, by moisture, heat or blows, nor devices that somebody else has opened or altered.',
      fa: 'خسارت ناشی از سیم‌کشی اشتباه، اتصال برق شهر یا ولتاژ بالا به ترمینال‌ها، رطوبت، گرما یا ضربه، و دستگاهی که دیگران آن را باز کرده یا تغییر داده باشند، مشمول گارانتی نیست.',
    },
    {
      en: 'Repair or replacement is all that this warranty gives. The rights that the law gives you remain.',
      fa: 'این گارانتی فقط شامل تعمیر یا تعویض است. حقوقی که قانون به شما می‌دهد پابرجاست.',
    },
    {
      en: 'To use the warranty, contact support before you send the device in, and have its serial number and your invoice ready.',
      fa: 'برای استفاده از گارانتی، پیش از فرستادن دستگاه با پشتیبانی تماس بگیرید و شمارهٔ سریال دستگاه و فاکتور را آماده داشته باشید.',
    },
  ],
}

const limits: Section = {
  title: { en: 'Technical limits and availability', fa: 'محدودیت‌های فنی و دسترس‌پذیری' },
  clauses: [
    {
      en: 'Opening a door depends on things that are not in our hands: electricity, your internet connection, the mobile network, the delivery of SMS, your phone and the door itself.',
      fa: 'باز شدن در به چیزهایی وابسته است که در اختیار ما نیست: برق، اینترنت شما، شبکهٔ موبایل، رسیدن پیامک، گوشی شما و خود در.',
    },
    {
      en: 'The cloud services can pause for maintenance. We keep these pauses short.',
      fa: 'سرویس‌های ابری ممکن است برای نگهداری موقتاً متوقف شوند. این وقفه‌ها را کوتاه نگه می‌داریم.',
    },
    {
      en: 'Without our servers you can still open a door over Bluetooth when you stand near it, for up to 24 hours after your phone last reached them. Opening from a distance, sharing access and notifications do not work in that time.',
      fa: 'بدون سرورهای ما هم می‌توانید از نزدیک با بلوتوث در را باز کنید؛ تا ۲۴ ساعت پس از آخرین ارتباط گوشی شما با سرور. در این مدت باز کردن از راه دور، اشتراک دسترسی و اعلان‌ها کار نمی‌کنند.',
    },
    {
      en: 'A device accepts a limited number of people. Once it is reached, somebody has to be removed before another person can be added.',
      fa: 'هر دستگاه تعداد محدودی از افراد را می‌پذیرد. وقتی این تعداد پر شود، برای افزودن فرد تازه باید کسی حذف شود.',
    },
  ],
}

const updates: Section = {
  title: { en: 'Updates', fa: 'به‌روزرسانی‌ها' },
  clauses: [
    {
      en: 'We improve the app and the software of the devices with updates, which can also change or remove a feature.',
      fa: 'اپلیکیشن و نرم‌افزار دستگاه‌ها را با به‌روزرسانی بهتر می‌کنیم؛ به‌روزرسانی می‌تواند قابلیتی را تغییر دهد یا حذف کند.',
    },
    {
      en: 'Some updates are required for security. Until you have installed such an update, the app or a device may refuse to work.',
      fa: 'برخی به‌روزرسانی‌ها برای امنیت ضروری‌اند. تا آن‌ها را نصب نکنید، ممکن است اپلیکیشن یا دستگاه کار نکند.',
    },
    {
      en: 'You update a device through the app, near it and with its power on. It cannot go back to an older version afterwards.',
      fa: 'دستگاه را از طریق اپلیکیشن، از نزدیک و با برق وصل، به‌روزرسانی می‌کنید. پس از آن نمی‌توان به نسخهٔ قدیمی‌تر برگشت.',
    },
  ],
}

const acceptableUse = (resale: Both): Section => ({
  title: { en: 'Acceptable use', fa: 'استفادهٔ مجاز' },
  clauses: [
    { en: 'When you use Zemi, you agree:', fa: 'هنگام استفاده از زیمی متعهد می‌شوید:' },
    {
      items: [
        {
          en: 'to open only doors that you are allowed to open;',
          fa: 'فقط درهایی را باز کنید که اجازهٔ باز کردنشان را دارید؛',
        },
        {
          en: 'not to watch or harass anybody with it;',
          fa: 'با آن کسی را زیر نظر نگیرید و مزاحم کسی نشوید؛',
        },
        {
          en: 'not to attack or overload the app, the devices or the servers, and not to get around their protection;',
          fa: 'به اپلیکیشن، دستگاه‌ها یا سرورها حمله نکنید، بار بیش از حد بر آن‌ها نگذارید و حفاظت آن‌ها را دور نزنید؛',
        },
        resale,
        {
          en: 'to follow the law and the rules of your building.',
          fa: 'قانون و مقررات ساختمان خود را رعایت کنید.',
        },
      ],
    },
    {
      en: 'If you break these rules, we may suspend your account.',
      fa: 'اگر این قواعد را زیر پا بگذارید، می‌توانیم حساب شما را تعلیق کنیم.',
    },
  ],
})

const resaleByPartners: Both = {
  en: 'not to resell our products, unless you are a partner of our sales and installation programme;',
  fa: 'محصولات ما را بازفروش نکنید، مگر این‌که همکار برنامهٔ فروش و نصب ما باشید؛',
}

const noResale: Both = { en: 'not to resell our products;', fa: 'محصولات ما را بازفروش نکنید؛' }

const liability = (exceptions: Both): Section => ({
  title: { en: 'Limitation of liability', fa: 'محدودیت مسئولیت' },
  clauses: [
    {
      en: 'As far as the law allows, we are not liable for damage that comes from:',
      fa: 'تا جایی که قانون اجازه می‌دهد، مسئول خسارت‌های ناشی از این موارد نیستیم:',
    },
    {
      lettered: true,
      items: [
        {
          en: 'a door that you or somebody you invited opened, or left open or unlocked;',
          fa: 'دری که شما یا کسی که دعوت کرده‌اید آن را باز کرده، باز گذاشته یا قفل نکرده است؛',
        },
        {
          en: 'somebody who had your phone, your codes or your password;',
          fa: 'کسی که گوشی، کدها یا رمز عبور شما را در اختیار داشته است؛',
        },
        {
          en: 'an access that you did not remove in time;',
          fa: 'دسترسی‌ای که به‌موقع حذف نکرده‌اید؛',
        },
        {
          en: 'hands-free unlocking that you turned on;',
          fa: 'باز شدن بدون لمس که خودتان روشن کرده‌اید؛',
        },
        {
          en: 'a failure of electricity, the internet, the mobile network, SMS or your phone;',
          fa: 'قطع یا اختلال برق، اینترنت، شبکهٔ موبایل، پیامک یا گوشی شما؛',
        },
        {
          en: 'faults of doors, locks, gates and other equipment that is not ours;',
          fa: 'خرابی در، قفل، درِ پارکینگ و تجهیزات دیگری که از ما نیست؛',
        },
        {
          en: 'wrong installation or changes to a device by anybody but us, or an update that was not installed;',
          fa: 'نصب اشتباه یا تغییر دستگاه به دست کسی جز ما، یا به‌روزرسانی‌ای که نصب نشده است؛',
        },
        {
          en: 'indirect losses, such as lost profit or lost time.',
          fa: 'زیان‌های غیرمستقیم، مانند سود یا زمان ازدست‌رفته.',
        },
      ],
    },
    {
      en: 'In all other cases our liability ends at the price that was paid for the product concerned.',
      fa: 'در همهٔ موارد دیگر، مسئولیت ما حداکثر به اندازهٔ مبلغی است که برای محصول مربوط پرداخت شده است.',
    },
    exceptions,
  ],
})

const exceptionsOfIran: Both = {
  en: 'These limits do not apply where the mandatory law of Iran forbids them, such as for damage that we cause on purpose.',
  fa: 'این محدودیت‌ها در جایی که قوانین آمرهٔ ایران آن را منع کند، مانند خسارتی که عمداً وارد کنیم، اعمال نمی‌شود.',
}

const exceptionsOfLaw: Both = {
  en: 'These limits do not apply where mandatory law forbids them, such as for damage that we cause on purpose.',
  fa: 'این محدودیت‌ها در جایی که قوانین آمره آن را منع کند، مانند خسارتی که عمداً وارد کنیم، اعمال نمی‌شود.',
}

const indemnity: Section = {
  title: { en: 'Indemnity', fa: 'جبران خسارت' },
  clauses: [
    {
      en: 'If somebody claims damages from us because you broke these terms or the law, you make good what this costs us.',
      fa: 'اگر کسی به این دلیل که شما این شرایط یا قانون را زیر پا گذاشته‌اید از ما خسارت بخواهد، هزینهٔ آن را برای ما جبران می‌کنید.',
    },
  ],
}

const privacy: Section = {
  title: { en: 'Privacy', fa: 'حریم خصوصی' },
  clauses: [
    {
      en: 'The privacy policy in the app tells how we handle your data. The people of a home see each other’s names and the history of its doors.',
      fa: 'سیاست حریم خصوصی در اپلیکیشن توضیح می‌دهد که با داده‌های شما چه می‌کنیم. افراد یک خانه نام یکدیگر و تاریخچهٔ درهای آن را می‌بینند.',
    },
  ],
}

const ending: Section = {
  title: {
    en: 'Suspension, termination and account deletion',
    fa: 'تعلیق، پایان قرارداد و حذف حساب',
  },
  clauses: [
    {
      en: 'You can stop using Zemi at any time and delete your account in the app under Settings → Edit profile → Delete account.',
      fa: 'هر زمان بخواهید می‌توانید استفاده از زیمی را کنار بگذارید و حساب خود را در اپلیکیشن از مسیر «تنظیمات ← ویرایش پروفایل ← حذف حساب کاربری» حذف کنید.',
    },
    {
      en: 'Deleting the account ends your access to every door. If you are the only owner of a home with members or devices, hand it over or remove it first.',
      fa: 'با حذف حساب، دسترسی شما به همهٔ درها پایان می‌یابد. اگر تنها مالک خانه‌ای هستید که عضو یا دستگاه دارد، ابتدا آن را واگذار یا حذف کنید.',
    },
    {
      en: 'We may suspend an account that breaks these terms or puts others in danger, and close it if this goes on. We tell you the reason.',
      fa: 'می‌توانیم حسابی را که این شرایط را نقض کند یا دیگران را به خطر بیندازد تعلیق کنیم و اگر ادامه یابد، آن را ببندیم. دلیل آن را به شما می‌گوییم.',
    },
    {
      en: 'The sections on liability and indemnity hold on after the contract has ended.',
      fa: 'بخش‌های مربوط به مسئولیت و جبران خسارت پس از پایان قرارداد هم معتبر می‌مانند.',
    },
  ],
}

const property: Section = {
  title: { en: 'Intellectual property', fa: 'مالکیت فکری' },
  clauses: [
    {
      en: 'The app, the software of the devices, the name Zemi and the designs belong to us or to those who license them to us. You may use them as part of the service, but not copy, change or sell them.',
      fa: 'اپلیکیشن، نرم‌افزار دستگاه‌ها، نام زیمی و طرح‌ها متعلق به ما یا کسانی است که مجوز آن‌ها را به ما داده‌اند. می‌توانید در چارچوب سرویس از آن‌ها استفاده کنید، اما اجازهٔ کپی، تغییر یا فروش آن‌ها را ندارید.',
    },
  ],
}

const changes: Section = {
  title: { en: 'Changes to these terms', fa: 'تغییر این شرایط' },
  clauses: [
    {
      en: 'We may change these terms. The current text and its date are always on this page, and we announce important changes by SMS before they take effect. If you go on using Zemi after that, you accept them.',
      fa: 'ممکن است این شرایط را تغییر دهیم. متن فعلی و تاریخ آن همیشه در همین صفحه است و تغییرات مهم را پیش از اجرا با پیامک اطلاع می‌دهیم. اگر پس از آن به استفاده از زیمی ادامه دهید، آن‌ها را پذیرفته‌اید.',
    },
  ],
}

const law: Section = {
  title: { en: 'Governing law and disputes', fa: 'قانون حاکم و حل اختلاف' },
  clauses: [
    { en: 'These terms are governed by the law of Iran.', fa: 'این شرایط تابع قوانین ایران است.' },
    {
      en: 'If we disagree, please talk to our support first, so that we can settle the matter between us. If this fails, the courts of the city where we have our seat decide.',
      fa: 'اگر اختلافی پیش آمد، لطفاً ابتدا با پشتیبانی ما صحبت کنید تا موضوع را دوستانه حل کنیم. اگر نشد، دادگاه‌های شهر محل اقامت شرکت ما تصمیم می‌گیرند.',
    },
    {
      en: 'If one of these clauses is invalid, the others still hold.',
      fa: 'اگر یکی از این بندها نامعتبر باشد، بندهای دیگر همچنان معتبرند.',
    },
  ],
}

const contactTitle: Both = { en: 'Contact', fa: 'تماس با ما' }

const contact: Section = {
  title: contactTitle,
  clauses: [
    {
      en: `Web site: ${websiteUrl}, support phone: ${supportPhone}, e-mail: ${supportEmail}`,
      fa: `وب‌سایت: ${websiteUrl}، تلفن پشتیبانی: ${ltrIsolate(faDigits(supportPhone))}، ایمیل: ${supportEmail}`,
    },
    {
      en: `Postal address: ${postalAddress}`,
      fa: `نشانی پستی: ${isolate(postalAddress)}`,
    },
  ],
}

const contactOnline: Section = {
  title: contactTitle,
  clauses: [
    {
      en: `Web site: ${websiteUrl}, e-mail: ${supportEmail}`,
      fa: `وب‌سایت: ${websiteUrl}، ایمیل: ${supportEmail}`,
    },
  ],
}

export const standardSections: Section[] = [
  acceptanceWithBuying,
  productWithWarranty,
  account,
  responsibility,
  sharing,
  purchase,
  warranty,
  limits,
  updates,
  acceptableUse(resaleByPartners),
  liability(exceptionsOfIran),
  indemnity,
  privacy,
  ending,
  property,
  changes,
  law,
  contact,
]

export const appstoreSections: Section[] = [
  acceptanceOfUse,
  productWithoutWarranty,
  account,
  responsibility,
  sharing,
  installation,
  limits,
  updates,
  acceptableUse(noResale),
  liability(exceptionsOfLaw),
  indemnity,
  privacy,
  ending,
  property,
  changes,
  contactOnline,
]
