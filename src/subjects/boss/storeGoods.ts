import { $Router } from '@/services'

/** Only whoever has a store of their own in the mini program reads on about goods. */
export const mayOpenGoods = (flag: unknown) => Number(flag) === 1
export const openGoods = (productId: string) => $Router.push({ name: 'distributionDetail', params: { productId } })
