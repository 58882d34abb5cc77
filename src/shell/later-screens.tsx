import { useRouter } from 'expo-router'
import { type TextKey, useT } from '@/i18n/i18n'
import { space } from '@/ui/theme'
import { AppText, BackButton, Screen } from '@/ui/ui'

// The pages that are still to be built. Whoever builds one hands it on in its route file and deletes its line here.
export const Otp = later('otp.cardTitle')
export const Login = later('login.cardTitle')
export const CompleteProfile = later('signup.profileTitle')
export const SetPassword = later('setPw.title')
export const ResetPassword = later('changePw.resetTitle')
export const Onboarding = later('onb.control.title')
export const CreateHouse = later('house.title')
export const InstallGuide = later('installGuide.title')
export const Home = later('tab.home')
export const Activity = later('tab.activity')
export const People = later('tab.people')
export const Profile = later('tab.settings')
export const AddHouse = later('house.addTitle')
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
  return () => <LaterScreen title={title} />
}

function LaterScreen({ title }: { title: TextKey }) {
  const router = useRouter()
  const { t } = useT()
  return (
    <Screen contentStyle={{ gap: space.xl }}>
      <BackButton onPress={() => (router.canGoBack() ? router.back() : router.replace('/'))} />
      <AppText variant="title">{t(title)}</AppText>
    </Screen>
  )
}
