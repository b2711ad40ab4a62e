/** The address of a page of the goods shop in WeChat. */
export const shopPage = (page: string, query: Record<string, string>) => `/pages/${page}?${new URLSearchParams(query)}`
