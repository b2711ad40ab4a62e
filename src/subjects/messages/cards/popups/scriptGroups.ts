const everything = '全部'

/** The names of the groups as they come, the one that holds all of them first. */
export const groupNames = (groups: object) => {
  const names = Object.keys(groups)
  return [...names.filter((name) => name === everything), ...names.filter((name) => name !== everything)]
}
