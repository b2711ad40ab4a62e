import { ref, watch } from 'vue'
import { useForm } from '@/common/use/useForm'
import { useSubmit } from '@/common/use/useSubmit'
import { usePage } from '@/platform/page'
import { $http, $message, getStoredUserInfo } from '@/services'
import type { ResumeContent, ResumeEducation } from '@contract/tasks/resumes'

const educationOf = ({ school, educational_background, enrollment_time, graduation_time }: ResumeEducation) => ({
  school,
  educational_background,
  enrollment_time,
  graduation_time,
})

/** What is sent along with a field that was changed. */
const together: Record<string, string[]> = {
  classification: ['resume_name'],
  start_time: ['end_time'],
  end_time: ['start_time'],
  resumeEducationInformationList: ['resumeEducationList'],
  personalSkillsList: ['personal_skills'],
}

/** The resume with this id, or a new one, for which the kind of work may be known already. */
export function useResume(id: string, kindName: string) {
  const { close } = usePage()
  /** A new one that an application has asked for has nothing to do with those for other work. */
  const about = id || kindName
  const form = useForm<Omit<ResumeContent, 'resume_name'>>(
    {
      classification: '',
      avatar: getStoredUserInfo().photo ?? '',
      nickname: '',
      gender: null,
      start_time: '',
      end_time: '',
      advantages: '',
      personal_works: '',
      resumeEducationInformationList: [],
      personalSkillsList: [],
    },
    {
      about,
      apart: true,
      question: '您的简历还未保存，是否确认返回？',
      checks: ({ classification, nickname, start_time }) => ({
        classification: !classification && '您还没有选择简历类型哦~',
        nickname: !nickname.trim() && '您的姓名还没有填写哦~',
        start_time: !start_time && '您还没有选择工作时间哦~',
      }),
    },
  )
  const { values: resume } = form

  /** Until the stored resume is there, nothing may be saved in its place. */
  const reading = ref<'idle' | 'loading' | 'failed'>(id ? 'loading' : 'idle')
  async function load() {
    reading.value = 'loading'
    const answer = await $http.get('/resume/findResumeInfoById', { resume_id: id }).catch(() => undefined)
    if (answer?.success) form.fill(answer.result)
    else if (answer) $message.error(answer.message)
    reading.value = answer?.success ? 'idle' : 'failed'
  }
  if (id) void load()

  const kinds = $http.getDict('dict_jfrw_task_type')
  const kindOf = (field: 'name' | 'value', text: string) => kinds.find((kind) => `${kind[field]}` === text)
  // Whoever is asked for a resume while applying gets one for that kind of work.
  watch(
    () => kinds.length,
    () => {
      const kind = kindName && !resume.classification ? kindOf('name', kindName) : undefined
      if (kind) form.propose({ classification: `${kind.value}` })
    },
    { immediate: true },
  )
  /** A resume is called after its kind. */
  const named = (): ResumeContent => ({
    ...resume,
    resume_name: `${kindOf('value', `${resume.classification}`)?.name ?? ''}简历`,
  })

  /** As the server takes it. */
  const toSend = () => {
    const education = resume.resumeEducationInformationList.map(educationOf)
    return {
      ...named(),
      resumeEducationInformationList: education,
      resumeEducationList: education,
      personal_skills: resume.personalSkillsList.map((label) => label.id),
    }
  }
  const update = () => {
    const changed = Object.keys(form.changes.value).flatMap((name) => [name, ...(together[name] ?? [])])
    const sent = Object.entries(toSend()).filter(([name]) => changed.includes(name))
    return $http.post('/resume/updateResume', { ...Object.fromEntries(sent), id })
  }

  const { busy, submit: save } = useSubmit(
    async () => {
      if (!form.check()) return false
      $message.loading()
      const answer = await (id ? update() : $http.post('/resume/saveResume', toSend())).finally($message.loaded)
      if (!answer.success || !answer.result) return false
      form.saved()
      $message.success('保存成功')
      close(answer.result)
      return answer
    },
    { leaves: true },
  )

  return { about, form, resume, kinds, named, reading, load, busy, save }
}
