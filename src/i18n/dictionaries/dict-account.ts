export const accountEn = {
  'notif.title': 'Notifications',
  'notif.unread': 'New',
  'notif.setup.title': 'New device added',
  'notif.setup.body': 'Give it a name and a tag so you can recognise it.',
  'notif.settings.title': 'Notifications',
  'notif.settings.pick': 'Choose your alerts',
  'notif.settings.sub': 'Turn off what you don’t need. You can change this at any time.',
  'notif.sync.failed': 'That change was not saved. Try again.',
  'notif.pref.unlock': 'Door unlocked',
  'notif.pref.unlock.hint': 'When an open command is sent.',
  'notif.pref.leftOpen': 'Left unlocked',
  'notif.pref.leftOpen.hint': 'When a door stays open longer than expected.',
  'notif.pref.access': 'Access changes',
  'notif.pref.access.hint': 'When a door is given to you, taken away, or about to end.',
  'notif.pref.invite': 'Invitations',
  'notif.pref.invite.hint': 'When someone you trusted invites a person to your house.',
  'notif.pref.alarm': 'Door alarm',
  'notif.pref.alarm.hint': 'When an armed door opens, or its alarm stops working.',

  'profile.account': 'Account',
  'profile.prefs': 'Preferences',
  'profile.password': 'Password',
  'profile.setPassword': 'Set a password',
  'profile.language': 'Language',
  'profile.signOut': 'Sign out',
  'profile.signOut.confirm': 'To sign in again, you’ll need an SMS code sent to {phone}.',

  'theme.appearance': 'Appearance',
  'theme.auto': 'System',
  'theme.light': 'Light',
  'theme.dark': 'Dark',

  'myDevices.title': 'My devices',

  'editProfile.title': 'Edit profile',
  'editProfile.chip': 'Edit',
  'editProfile.save': 'Save changes',
  'editProfile.nameRequired': 'Enter a username.',
  'editProfile.saved': 'Profile updated',
  'editProfile.phoneSection': 'Mobile number',
  'editProfile.currentPhone': 'Current number',
  'editProfile.newPhone': 'New mobile number',
  'editProfile.phoneUpdated': 'Mobile number updated',
  'editProfile.phoneTaken': 'That number is already used by another account.',
  'editProfile.phoneUnavailable': 'Changing your number isn’t available right now.',

  'deleteAccount.title': 'Delete account',
  'deleteAccount.goes.h': 'What is deleted',
  'deleteAccount.goes.b':
    'Your Zemi account and profile, your access to every door, and the invitations you sent that were not accepted yet. Your keypad codes stop working.',
  'deleteAccount.stays.h': 'What stays',
  'deleteAccount.stays.b':
    'Your name in the door history of the homes you belonged to (if you have no name, the people who added you see your number there), the name on your old keypad codes, which no longer work, and your shop orders, which Zemi keeps for accounting. The building’s own key, remote and entryphone button keep working as before.',
  'deleteAccount.blocked.h': 'Before you can delete your account',
  'deleteAccount.blocked.device':
    'You are the only owner of this device. Hand it over to someone else, or remove it.',
  'deleteAccount.blocked.house':
    'You are the only owner of this home, and it still has members or devices. Hand its devices over to a member, or remove the home.',
  'deleteAccount.blocked.support':
    'This account has staff or reseller access. To delete it, contact Zemi support.',
  'deleteAccount.passwordHint': 'Enter your password to confirm.',
  'deleteAccount.button': 'Delete my account',
  'deleteAccount.confirm.title': 'Delete your account?',
  'deleteAccount.confirm.message': 'Your access to every door ends now, and the account cannot be recovered.',
  'deleteAccount.confirm.ack': 'I understand this cannot be undone',
  'deleteAccount.confirm.button': 'Delete',
  'deleteAccount.done': 'Your account was deleted',
  'deleteAccount.intro':
    'Your Zemi account and the data linked to it are deleted for good. This cannot be undone.',

  'settings.unlockMode': 'Bluetooth unlock',
  'settings.unlockMethod': 'Unlock method',
  'settings.saved': 'Settings saved',
  'settings.unsaved': 'You have unsaved changes.',
  'settings.unsavedBody': 'If you leave now, the changes on this page are lost.',
  'settings.keepEditing': 'Keep editing',
  'settings.discard': 'Discard',

  'unlockMode.sub': 'How your doors open',

  'mode.tap': 'Tap to unlock',
  'mode.tap.short': 'Tap',
  'mode.tap.desc': 'Open the app and tap. Most reliable on both phones.',
  'mode.summaryDesc.tap': 'Secured by the app lock',
  'mode.auto': 'Auto when near',
  'mode.auto.short': 'Automatic',
  'mode.auto.desc': 'Unlocks automatically while the app is open and you’re close.',
  'mode.handsfree.short': 'Hands-free',
  'mode.handsfree.desc': 'Hands-free has ended. Your doors open with a tap until you choose another way.',
  'mode.handsfree.warn':
    'Hands-free has ended. Your doors open with a tap until you choose another way above.',

  'near.target.title': 'When you arrive, open',
  'near.target.main': 'Main door',
  'near.target.main.desc': 'Auto-unlock opens the main door.',
  'near.target.garage': 'Garage',
  'near.target.garage.desc': 'Auto-unlock opens the garage instead of the door.',
  'near.target.ask': 'Ask each time',
  'near.target.ask.desc': 'Prompts you to pick the door on arrival (phone must be in hand).',
  'near.prompt.title': 'You’re at {name}',
  'near.prompt.sub': 'Which one should open?',
  'near.notify.enable': 'Notify me when I’m near',
  'near.notify.enableHint': 'Get a notice when you reach the door, then open the app and unlock.',
  'near.notify.title': '{door} is nearby',
  'near.notify.body': 'Press below to open the door',
  'near.notify.action': 'Unlock',
  'near.battery.title': 'Turn off battery saving for Zemi',
  'near.battery.hint':
    'Your phone stops the near-door notice while battery saving is on for Zemi. Tap Fix and allow it. On some phones, turn off the maker’s own battery saver for Zemi too.',

  'hf.strategy': 'When to unlock',
  'hf.geofence': 'After I leave & return',
  'hf.geofence.desc': 'Arms when you leave home and unlocks once on return. Never opens while you’re inside.',
  'hf.ble': 'Whenever I’m near',
  'hf.ble.desc':
    'No location used. Less precise — Bluetooth reaches farther than your home, so it may open from inside.',
  'hf.proximity': 'How close before it opens',
  'hf.proximityHint': 'Tune this if it opens too early or too late.',
  'hf.setHome': 'Set home location',
  'hf.homeNeeded': 'Set your home location so it can tell when you’ve left.',
  'hf.homeSet': 'Home location saved',
  'hf.locationDenied': 'Location permission is needed for this option.',
  'hf.geofenceUnavailable':
    'Home location or location permission is missing — set both for hands-free to work.',

  'prox.near': 'Near',
  'prox.far': 'Far',

  'rssi.closest': 'Touching',
  'rssi.near': 'Close',
  'rssi.normal': 'Doorway',
  'rssi.far': 'Far',

  'loc.title': 'Home location',
  'loc.useCurrent': 'Use my current location',
  'loc.radius': 'Radius',
  'loc.meters': 'm',
  'loc.tapToEdit': 'Tap to edit',
  'loc.hint':
    'Drag the pin or tap the map to mark your home. The circle is your home zone. Hands-free has ended: no door opens by your location any more.',

  'cal.calibrate': 'Calibrate by walking up',
  'cal.title': 'Calibrate proximity',
  'cal.start': 'Start',
  'cal.save': 'Save this distance',
  'cal.average': 'Steady signal',
  'cal.saved': 'Proximity calibrated',
  'cal.noLocks': 'No Bluetooth-enabled Zemi Hub to calibrate against.',
  'cal.noSignal':
    'No Zemi Hub signal yet — make sure Bluetooth is on and you’re standing near the Zemi Hub, then tap Start again.',
  'cal.perDevice':
    'This reading is saved for this Zemi Hub only. Your other Zemi Hubs keep the house-wide setting.',
  'cal.instructions':
    'Stand where you usually unlock, phone in hand, and tap Start. Hold still for a few seconds while the signal settles, then tap Save.',

  'keys.title': 'Linked devices',
  'keys.thisDevice': 'This device',
  'keys.unnamed': 'Unnamed device',
  'keys.added': 'Added',
  'keys.appLockOn':
    'This phone unlocks doors without a prompt. The app lock (face, fingerprint or PIN when you open the app) is your protection.',
  'keys.appLockOff':
    'This phone unlocks doors without a prompt. For protection, turn on the app lock (face, fingerprint or PIN when you open the app) in Settings.',
  'keys.revoke': 'Revoke',
  'keys.revokeConfirm': 'Revoke “{name}”? It will no longer be able to unlock your door.',
  'keys.revoked': 'Device revoked',
  'keys.empty': 'No linked devices yet.',
  'keys.unavailable':
    'Managing linked devices needs a server update that isn’t live yet. Your keys still work for unlocking.',
  'keys.offline': 'Couldn’t reach the server. Check your connection and try again.',
}

export const accountFa: Record<keyof typeof accountEn, string> = {
  'notif.title': 'اعلان‌ها',
  'notif.unread': 'جدید',
  'notif.setup.title': 'دستگاه جدید اضافه شد',
  'notif.setup.body': 'برای شناسایی آسان‌تر، یک نام و برچسب برای آن انتخاب کنید.',
  'notif.settings.title': 'اعلان‌ها',
  'notif.settings.pick': 'انتخاب هشدارها',
  'notif.settings.sub': 'هر کدام را که لازم ندارید خاموش کنید. هر زمان می‌توانید آن را تغییر دهید.',
  'notif.sync.failed': 'تغییرات ذخیره نشد. دوباره تلاش کنید.',
  'notif.pref.unlock': 'باز شدن در',
  'notif.pref.unlock.hint': 'وقتی فرمان باز کردن ارسال می‌شود.',
  'notif.pref.leftOpen': 'باز ماندن در',
  'notif.pref.leftOpen.hint': 'وقتی دری بیش از حد معمول باز می‌ماند.',
  'notif.pref.access': 'تغییر دسترسی',
  'notif.pref.access.hint': 'وقتی دسترسی به دری به شما داده می‌شود، گرفته می‌شود یا رو به پایان است.',
  'notif.pref.invite': 'دعوت‌ها',
  'notif.pref.invite.hint': 'وقتی یکی از افراد مورد اعتماد شما کسی را به خانه‌تان دعوت می‌کند.',
  'notif.pref.alarm': 'هشدار در',
  'notif.pref.alarm.hint': 'وقتی دری که هشدارش روشن است باز می‌شود یا هشدار آن از کار می‌افتد.',

  'profile.account': 'حساب کاربری',
  'profile.prefs': 'ترجیحات',
  'profile.password': 'رمز عبور',
  'profile.setPassword': 'تعیین رمز عبور',
  'profile.language': 'زبان',
  'profile.signOut': 'خروج از حساب',
  'profile.signOut.confirm': 'برای ورود دوباره، به کدی نیاز دارید که به {phone} پیامک می‌شود.',

  'theme.appearance': 'حالت نمایش',
  'theme.auto': 'سیستم',
  'theme.light': 'روشن',
  'theme.dark': 'تیره',

  'myDevices.title': 'دستگاه‌های من',

  'editProfile.title': 'ویرایش پروفایل',
  'editProfile.chip': 'ویرایش',
  'editProfile.save': 'ذخیرهٔ تغییرات',
  'editProfile.nameRequired': 'نام کاربری را وارد کنید.',
  'editProfile.saved': 'پروفایل به‌روزرسانی شد',
  'editProfile.phoneSection': 'شماره موبایل',
  'editProfile.currentPhone': 'شمارهٔ فعلی',
  'editProfile.newPhone': 'شماره موبایل جدید',
  'editProfile.phoneUpdated': 'شماره موبایل به‌روزرسانی شد',
  'editProfile.phoneTaken': 'این شماره قبلاً در حساب دیگری ثبت شده است.',
  'editProfile.phoneUnavailable': 'در حال حاضر امکان تغییر شماره موبایل وجود ندارد.',

  'deleteAccount.title': 'حذف حساب کاربری',
  'deleteAccount.goes.h': 'چه چیزهایی حذف می‌شود',
  'deleteAccount.goes.b':
    'حساب کاربری و پروفایل شما در زیمی، دسترسی شما به همهٔ درها و دعوت‌هایی که فرستاده‌اید و هنوز پذیرفته نشده‌اند. رمزهای شما روی کی‌پد هم از کار می‌افتند.',
  'deleteAccount.stays.h': 'چه چیزهایی باقی می‌ماند',
  'deleteAccount.stays.b':
    'نام شما در تاریخچهٔ درهای خانه‌هایی که عضو آن‌ها بوده‌اید (اگر نامی نداشته باشید، کسانی که شما را اضافه کرده‌اند شماره‌تان را آنجا می‌بینند)، نام روی رمزهای قدیمی شما در کی‌پد که دیگر کار نمی‌کنند، و سفارش‌های فروشگاه که زیمی برای حسابداری نگه می‌دارد. کلید، ریموت و دکمهٔ آیفون خود ساختمان هم مثل قبل کار می‌کنند.',
  'deleteAccount.blocked.h': 'پیش از حذف حساب کاربری',
  'deleteAccount.blocked.device':
    'شما تنها مالک این دستگاه هستید. مالکیت آن را به فرد دیگری واگذار کنید یا دستگاه را حذف کنید.',
  'deleteAccount.blocked.house':
    'شما تنها مالک این خانه هستید و این خانه هنوز عضو یا دستگاه دارد. دستگاه‌های آن را به یکی از اعضا واگذار کنید یا خانه را حذف کنید.',
  'deleteAccount.blocked.support':
    'این حساب کاربری دسترسی کارکنان یا نمایندهٔ فروش دارد. برای حذف آن با پشتیبانی زیمی تماس بگیرید.',
  'deleteAccount.passwordHint': 'برای تأیید، رمز عبور خود را وارد کنید.',
  'deleteAccount.button': 'حذف حساب کاربری من',
  'deleteAccount.confirm.title': 'حساب کاربری حذف شود؟',
  'deleteAccount.confirm.message':
    'دسترسی شما به همهٔ درها همین حالا قطع می‌شود و حساب کاربری قابل بازگردانی نیست.',
  'deleteAccount.confirm.ack': 'متوجه هستم که این کار برگشت‌پذیر نیست',
  'deleteAccount.confirm.button': 'حذف',
  'deleteAccount.done': 'حساب کاربری شما حذف شد',
  'deleteAccount.intro':
    'حساب کاربری زیمی شما و اطلاعات وابسته به آن برای همیشه حذف می‌شود. این کار برگشت‌پذیر نیست.',

  'settings.unlockMode': 'باز کردن با بلوتوث',
  'settings.unlockMethod': 'روش باز کردن',
  'settings.saved': 'تنظیمات ذخیره شد',
  'settings.unsaved': 'تغییرات ذخیره‌نشده دارید.',
  'settings.unsavedBody': 'در صورت خروج، تغییرات ذخیره نخواهد شد.',
  'settings.keepEditing': 'ادامهٔ ویرایش',
  'settings.discard': 'لغو تغییرات',

  'unlockMode.sub': 'نحوهٔ باز شدن درها',

  'mode.tap': 'لمس برای باز کردن',
  'mode.tap.short': 'لمس',
  'mode.tap.desc': 'اپلیکیشن را باز کنید و لمس کنید؛ مطمئن‌ترین روش روی همهٔ گوشی‌ها.',
  'mode.summaryDesc.tap': 'محافظت‌شده با قفل اپلیکیشن',
  'mode.auto': 'خودکار هنگام نزدیک شدن',
  'mode.auto.short': 'خودکار',
  'mode.auto.desc': 'وقتی اپلیکیشن باز است و نزدیک می‌شوید، قفل به‌طور خودکار باز می‌شود.',
  'mode.handsfree.short': 'بدون لمس',
  'mode.handsfree.desc':
    'حالت بدون لمس دیگر وجود ندارد. تا وقتی روش دیگری انتخاب کنید، درها با لمس باز می‌شوند.',
  'mode.handsfree.warn':
    'حالت بدون لمس دیگر وجود ندارد. تا وقتی روش دیگری انتخاب کنید، درها با لمس باز می‌شوند.',

  'near.target.title': 'هنگام رسیدن باز شود:',
  'near.target.main': 'در اصلی',
  'near.target.main.desc': 'باز شدن خودکار، در اصلی را باز می‌کند.',
  'near.target.garage': 'پارکینگ',
  'near.target.garage.desc': 'باز شدن خودکار به‌جای در اصلی، در پارکینگ را باز می‌کند.',
  'near.target.ask': 'هر بار سؤال شود',
  'near.target.ask.desc': 'هنگام رسیدن، از شما می‌پرسد کدام در باز شود (گوشی باید در دست باشد).',
  'near.prompt.title': 'به {name} رسیدید',
  'near.prompt.sub': 'کدام در باز شود؟',
  'near.notify.enable': 'اعلان هنگام نزدیک شدن',
  'near.notify.enableHint': 'هنگام رسیدن به در اعلان بگیرید، اپلیکیشن را باز کنید و در را باز کنید.',
  'near.notify.title': 'به {door} نزدیک شده‌اید',
  'near.notify.body': 'برای باز کردن در، دکمهٔ زیر را لمس کنید',
  'near.notify.action': 'باز کردن',
  'near.battery.title': 'صرفه‌جویی باتری را برای زیمی خاموش کنید',
  'near.battery.hint':
    'تا وقتی صرفه‌جویی باتری برای زیمی روشن است، گوشی اعلان نزدیک شدن به در را متوقف می‌کند. «رفع مشکل» را بزنید و اجازه دهید. در بعضی گوشی‌ها باید صرفه‌جویی باتری خود سازنده را هم برای زیمی خاموش کنید.',

  'hf.strategy': 'زمان باز شدن',
  'hf.geofence': 'پس از خروج و بازگشت',
  'hf.geofence.desc':
    'با خروج از خانه فعال می‌شود و هنگام بازگشت یک‌بار قفل را باز می‌کند. وقتی داخل خانه هستید هرگز باز نمی‌شود.',
  'hf.ble': 'هر زمان که نزدیک باشم',
  'hf.ble.desc':
    'بدون استفاده از موقعیت مکانی. دقت کمتری دارد؛ برد بلوتوث فراتر از خانه است و ممکن است از داخل هم قفل باز شود.',
  'hf.proximity': 'فاصلهٔ باز شدن',
  'hf.proximityHint': 'اگر قفل خیلی زود یا خیلی دیر باز می‌شود، این مقدار را تنظیم کنید.',
  'hf.setHome': 'تعیین موقعیت خانه',
  'hf.homeNeeded': 'موقعیت خانه را تعیین کنید تا خروج شما تشخیص داده شود.',
  'hf.homeSet': 'موقعیت خانه ذخیره شد',
  'hf.locationDenied': 'برای این گزینه، مجوز موقعیت مکانی لازم است.',
  'hf.geofenceUnavailable':
    'موقعیت خانه یا مجوز موقعیت مکانی تنظیم نشده است؛ برای کار کردن حالت بدون لمس هر دو لازم است.',

  'prox.near': 'نزدیک',
  'prox.far': 'دور',

  'rssi.closest': 'بسیار نزدیک',
  'rssi.near': 'نزدیک',
  'rssi.normal': 'جلوی در',
  'rssi.far': 'دور',

  'loc.title': 'موقعیت خانه',
  'loc.useCurrent': 'استفاده از موقعیت فعلی من',
  'loc.radius': 'شعاع',
  'loc.meters': 'متر',
  'loc.tapToEdit': 'برای ویرایش بزنید',
  'loc.hint':
    'نشانگر را بکشید یا روی نقشه بزنید تا خانه مشخص شود. دایره محدودهٔ خانه است. حالت بدون لمس دیگر وجود ندارد و هیچ دری بر پایهٔ موقعیت مکانی شما باز نمی‌شود.',

  'cal.calibrate': 'کالیبره کردن با نزدیک شدن',
  'cal.title': 'کالیبره کردن فاصله',
  'cal.start': 'شروع',
  'cal.save': 'ذخیرهٔ این فاصله',
  'cal.average': 'سیگنال پایدار',
  'cal.saved': 'فاصله کالیبره شد',
  'cal.noLocks': 'زیمی هاب بلوتوثی برای کالیبره کردن پیدا نشد.',
  'cal.noSignal':
    'هنوز سیگنالی دریافت نشد؛ مطمئن شوید بلوتوث روشن است و نزدیک زیمی هاب ایستاده‌اید، سپس دوباره «شروع» را بزنید.',
  'cal.perDevice':
    'این مقدار فقط برای همین زیمی هاب ذخیره می‌شود. سایر زیمی هاب‌ها از تنظیمات کلی خانه پیروی می‌کنند.',
  'cal.instructions':
    'گوشی به دست، همان‌جایی بایستید که معمولاً در را باز می‌کنید و «شروع» را بزنید. چند ثانیه ثابت بمانید تا سیگنال پایدار شود، سپس «ذخیرهٔ این فاصله» را بزنید.',

  'keys.title': 'دستگاه‌های متصل',
  'keys.thisDevice': 'این دستگاه',
  'keys.unnamed': 'دستگاه بدون نام',
  'keys.added': 'اضافه‌شده',
  'keys.appLockOn':
    'این گوشی درها را بدون پرسش باز می‌کند. قفل اپلیکیشن (چهره، اثر انگشت یا پین هنگام باز کردن اپلیکیشن) از شما محافظت می‌کند.',
  'keys.appLockOff':
    'این گوشی درها را بدون پرسش باز می‌کند. برای محافظت، قفل اپلیکیشن (چهره، اثر انگشت یا پین هنگام باز کردن اپلیکیشن) را در تنظیمات روشن کنید.',
  'keys.revoke': 'لغو دسترسی',
  'keys.revokeConfirm': 'دسترسی «{name}» لغو شود؟ این دستگاه دیگر نمی‌تواند در را باز کند.',
  'keys.revoked': 'دسترسی دستگاه لغو شد',
  'keys.empty': 'هنوز دستگاه متصلی وجود ندارد.',
  'keys.unavailable':
    'مدیریت دستگاه‌های متصل به به‌روزرسانی سرور نیاز دارد که هنوز آماده نیست. کلیدهای شما همچنان برای باز کردن در کار می‌کنند.',
  'keys.offline': 'ارتباط با سرور برقرار نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
}
