import Svg, { Circle, Path } from 'react-native-svg'

/** The shapes of `assets/brand/mark.svg`, drawn without waiting for a picture to load. */
export const BrandMark = ({ size, color }: { size: number; color: string }) => (
  <Svg width={size} height={size} viewBox="0 0 200 200" fill={color} aria-hidden>
    <Path d="M46.5 120V80a53.5 53.5 0 0 1 107 0v91.5a10 10 0 0 1-10 10H125a10 10 0 0 1-10-10v-2.75a42.5 42.5 0 0 0-42.5-42.5h-20a6 6 0 0 1-6-6z" />
    <Circle cx={72.46} cy={168.75} r={17} />
  </Svg>
)
