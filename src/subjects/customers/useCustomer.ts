import { told } from '@/common/service/told'
import { useAnswer } from '@/common/use/useAnswer'
import { $http } from '@/services'

/** All that a partner may read about one customer. */
export const useCustomer = (id: string) =>
  useAnswer(async () => told(await $http.get('/tarvoPartner/public/erpcustomer/customerInformationDetails', { id })))
