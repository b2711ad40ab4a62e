import type { Endpoint, Nothing, PageResult } from '../envelope'

/** One label of the list that a talent keeps for all resumes. */
export interface SkillLabel {
  id: string
  label_name: string
}

export interface ResumeEducation {
  school: string
  /** The name of an entry of the dictionary "dict_ptrwmbb_educational_requirements". */
  educational_background: string
  enrollment_time: number
  graduation_time: number
}

/** What a talent tells merchants about themselves. */
export interface ResumeContent {
  /** The category's name, followed by "简历". */
  resume_name: string
  /** A value of the dictionary "dict_jfrw_task_type": the kind of work that the resume is for. */
  classification: string
  avatar: string
  nickname: string
  /** 0 男, 1 女, null unknown. */
  gender: number | null
  /** The hours of the day, "09:00", in which the talent can work. */
  start_time: string
  end_time: string
  advantages: string
  /** HTML, with pictures. */
  personal_works: string
  resumeEducationInformationList: ResumeEducation[]
  personalSkillsList: SkillLabel[]
}

export interface Resume extends ResumeContent {
  id: string
  user_id: string
  /** 1 for the one that is sent where no other fits. */
  selected_by_default: number
  update_time: string
}

/** A talent's resume in the list: without what only the editor needs. */
export type ResumeRow = Pick<
  Resume,
  'id' | 'resume_name' | 'classification' | 'advantages' | 'selected_by_default' | 'update_time'
>

/** The editor's form. Labels and education are named twice, and the server reads the first of each. */
export interface ResumeForm extends Partial<ResumeContent> {
  id?: string
  /** Ids of `personalSkillsList`, in its order. */
  personal_skills: string[]
  resumeEducationList: ResumeEducation[]
}

export const resumeLimits = {
  resumes: 3,
  skills: 3,
  labels: 50,
  educations: 10,
  nickname: 8,
  label: 10,
  school: 35,
  advantages: 200,
  works: 50_000,
} as const

/** The average of the stars that a user was given for one aspect. */
export interface StarAverage {
  type: number
  name: string
  avg_num: number
}

/** A resume as it was when the talent applied, with what other merchants think of them. */
export interface DeliveredResume extends ResumeContent {
  user_id: string
  evaluate_list: StarAverage[]
  labelData: { name: string; sum: number }[]
}

/** What is known of a user without a resume at hand. */
export interface UserSynopsis {
  userInfo: Partial<Pick<ResumeContent, 'avatar' | 'nickname' | 'start_time' | 'end_time'>>
  labelData: { name: string; count: number }[]
  evaluateList: StarAverage[]
  taskData: {
    task_title: string
    /** Stars. */
    grade: number
    /** The merchant that has rated the work, and its words. */
    avatar_url: string
    merchant_name: string
    type_info: string
    work_end_date: string
  }[]
}

export interface ResumesApi {
  'GET /resume/findResumeList': Endpoint<Nothing, PageResult<ResumeRow>>
  'GET /resume/findResumeInfoById': Endpoint<{ resume_id: string }, Resume>
  /** Answers the new resume's id. A talent's first one becomes the default. */
  'POST /resume/saveResume': Endpoint<ResumeForm, string>
  /** What isn't sent stays as it is. */
  'POST /resume/updateResume': Endpoint<Partial<ResumeForm> & { id: string }, string>
  'POST /resume/defaultResumeSettings': Endpoint<{ id: string }, null>
  'POST /resume/deleteResumeById': Endpoint<{ resume_id: string }, null>

  'GET /resume/findSkillsLabelList': Endpoint<Nothing, SkillLabel[]>
  'POST /resume/saveSkillsLabe': Endpoint<{ label_name: string }, string>
  /** Takes the label out of the talent's resumes as well. */
  'POST /resume/deleteSkillsLabeById': Endpoint<{ id: string }, boolean>

  /** The resume that came with an application, for the merchant whom it was sent to; `copy_resume_id` names it. */
  'GET /resume/firstPartyFindResumeInfoById': Endpoint<
    { resume_id: string; copy_resume_id: string; user_id: string; evaluator: string },
    DeliveredResume
  >
  /** For merchants that the user follows or has worked for. */
  'GET /resume/findUserSynopsisById': Endpoint<{ user_id: string; evaluator: string }, UserSynopsis>
}

declare module '../envelope' {
  interface Api extends ResumesApi {}
}
