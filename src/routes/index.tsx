import { Text, View } from 'react-native'
import { facts } from '@/platform'

export default function Index() {
  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
      <Text>Zemi {facts.versionName}</Text>
    </View>
  )
}
