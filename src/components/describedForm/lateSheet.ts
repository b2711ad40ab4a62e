import { late } from '@/platform/late'

/** The sheet with a described form, for pages on which it is seldom opened. */
export const SheetDrawer = late(
  () => import('./SheetDrawer.vue'),
  ({ onOk }) => onOk?.('back'),
)
