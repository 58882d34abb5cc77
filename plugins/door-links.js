const { AndroidConfig, withAndroidManifest, withMainActivity } = require('expo/config-plugins')

/**
 * Links of the app's scheme open doors. So no web page may follow one, and none is carried out a second time: Android
 * hands the link that started the app over again when it restores the app or opens it from the list of recent ones.
 */
module.exports = config => withFreshLinks(withoutWebPages(config))

const withoutWebPages = config =>
  withAndroidManifest(config, config => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(config.modResults)
    for (const filter of activity['intent-filter'] ?? [])
      filter.category = filter.category?.filter(
        ({ $ }) => $['android:name'] !== 'android.intent.category.BROWSABLE',
      )
    return config
  })

const IMPORT = 'import android.os.Build\n'
const CREATE = '    super.onCreate(null)\n  }\n'

const DROP_OLD_LINK = `    // What started the app before it was closed is over.
    val isFromHistory = (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromHistory) intent = Intent(Intent.ACTION_MAIN)
`
const TAKE_NEW_LINK = `
  /** While the app still starts, it asks for the link only later: it has to find the newest one. */
  override fun onNewIntent(intent: Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`

const withFreshLinks = config =>
  withMainActivity(config, config => {
    const { modResults } = config
    for (const known of [IMPORT, CREATE])
      if (!modResults.contents.includes(known))
        throw new Error(`MainActivity has changed: plugins/door-links.js looks for "${known.trim()}".`)
    modResults.contents = modResults.contents
      .replace(IMPORT, `import android.content.Intent\n${IMPORT}`)
      .replace(CREATE, DROP_OLD_LINK + CREATE + TAKE_NEW_LINK)
    return config
  })
