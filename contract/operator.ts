/** Who runs the platform, unless OPERATOR_NAME and OPERATOR_ADDRESS say otherwise. */
export const operator = { name: '塔沃合伙科技有限公司', address: '河南省郑州市金水区花园路9号' } as const
