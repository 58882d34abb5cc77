const { withAndroidManifest } = require('expo/config-plugins')

/**
 * The app may ask for the location on every phone: to list Wi-Fi networks, and up to Android 11 to use Bluetooth. The
 * radio's plugin and library ask once more, for old phones alone, and Google's store turns down an app that does both. So
 * this one has to stand above that plugin in the list: what is listed first runs last.
 *
 * With `maxSdkVersion` the app asks up to that version alone, whatever its libraries want.
 */
module.exports = (config, { maxSdkVersion }) =>
  withAndroidManifest(config, config => {
    const { manifest } = config.modResults
    const names = ['COARSE', 'FINE'].map(kind => `android.permission.ACCESS_${kind}_LOCATION`)
    manifest['uses-permission-sdk-23'] = names.map(name => ({
      $: { 'android:name': name, 'tools:node': 'remove' },
    }))
    const asked = manifest['uses-permission'].filter(({ $ }) => names.includes($['android:name']))
    if (maxSdkVersion)
      for (const { $ } of asked)
        Object.assign($, { 'android:maxSdkVersion': maxSdkVersion, 'tools:node': 'replace' })
    return config
  })
