import { CreateHouseScreen } from './create-house-form'

export const CreateHouse = () => <CreateHouseScreen />
export const AddHouse = () => <CreateHouseScreen adding />
