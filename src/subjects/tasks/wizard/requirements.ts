/** What a task demands, by the title under which it is edited. The pages that edit it know it by this title. */
export type Requirement = '工作步骤' | '反馈要求' | '推广要求' | '分销要求' | '官宣要求'
/** Of the first version, as one text with pictures. */
export type WrittenRequirement = '任务要求' | '反馈要求'
