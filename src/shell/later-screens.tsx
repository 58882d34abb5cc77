import { type TextKey, useT } from '@/i18n/i18n'
import { useGoBack } from '@/navigation/go-back'
import { DetailHeader } from '@/ui/glass'
import { Screen } from '@/ui/ui'

// The pages that are still to be built. Whoever builds one hands it on in its route file and deletes its line here.
export const InstallGuide = later('installGuide.title')
export const Home = laterTab('tab.home')
export const Activity = laterTab('tab.activity')
export const People = laterTab('tab.people')
export const Profile = laterTab('tab.settings')
export const AddDevice = later('addDevice.title')
export const AddSensor = later('addSensor.powerTitle')
export const DeviceReady = later('ready.title')
export const DoorAutoClose = later('autoClose.title')
export const WifiSetup = later('wifi.pageTitle')
export const DevicesScreen = later('myDevices.title')
export const EditDevice = later('editDevice.title')
export const DeviceAdvanced = later('editDevice.title')
export const SensorScreen = later('devices.sensor')
export const AddKeypad = later('keypad.add.title')
export const KeypadScreen = later('keypad.generic')
export const Transmitter = later('transmitter.title')
export const NfcTags = later('nfc.title')
export const PairParking = later('parkingSetup.title')
export const AddMembers = later('addMembers.title')
export const Invite = later('invite.title')
export const ListDetail = later('lists.title')
export const UserDetail = later('tab.people')
export const Unlock = later('settings.unlockMethod')
export const NearUnlock = later('near.target.title')
export const FirmwareUpdate = later('fw.title')
export const AppUpdateScreen = later('update.check')
export const BluetoothUnlock = later('settings.unlockMode')
export const Calibrate = later('cal.title')
export const HomeLocation = later('loc.title')
export const ChangePasswordScreen = later('changePw.change')
export const DeleteAccountScreen = later('deleteAccount.title')
export const EditProfile = later('editProfile.title')
export const Keys = later('keys.title')
export const NotifSettings = later('notif.settings.title')
export const Notifications = later('inbox.title')
export const Bench = later('bench.title')
export const GlassLab = later('brand')

function later(title: TextKey) {
  return () => <LaterPage title={title} />
}

function laterTab(title: TextKey) {
  return () => <LaterScreen title={title} />
}

function LaterPage({ title }: { title: TextKey }) {
  return <LaterScreen title={title} onBack={useGoBack()} />
}

function LaterScreen({ title, onBack }: { title: TextKey; onBack?(): void }) {
  const { t } = useT()
  return (
    <Screen>
      <DetailHeader title={t(title)} onBack={onBack} />
    </Screen>
  )
}
