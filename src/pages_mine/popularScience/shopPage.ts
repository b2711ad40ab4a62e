/** The address of a page of the mini program with the articles. */
export const shopPage = (page: string, query: Record<string, string>) => `/pages/${page}?${new URLSearchParams(query)}`
