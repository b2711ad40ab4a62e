import { ref } from 'vue'
import { usePagedList } from '@/common/use/usePagedList'
import { askForMissing } from '@/common/service/missing'
import { told } from '@/common/service/told'
import { $http } from '@/services'
import { classrooms, everyStage, schoolCategory, type Classroom, type CourseRow } from '@contract/learning/courses'

interface Differences {
  pageSize: number
  /** Another stage begins with the platform's own courses. */
  stageBegins?: 'official'
  /** Runs before another list is asked for. */
  anew?: () => void
}

/** The courses of the school, by stage and by who has made them. */
export function useCourses({ pageSize, stageBegins, anew }: Differences) {
  const stages = $http.getDict('dict_rwb_job_type')
  const stage = ref<string | number>(everyStage)
  const classroom = ref<Classroom>(classrooms.official)

  const list = usePagedList<CourseRow>(
    async (page) => {
      // The line that is back by now was down for the stages too.
      if (!stages.length) askForMissing()
      const wish = { type: schoolCategory, stage: stage.value, classroom_types: classroom.value }
      return told(await $http.get('/userClass/learn/getCoursesList', { ...page, ...wish }))
    },
    { pageSize },
  )
  function resetData() {
    anew?.()
    return list.load()
  }
  void list.load()

  function coursesStage(value: string | number) {
    if (value === '') return
    stage.value = value
    if (stageBegins) classroom.value = classrooms[stageBegins]
    void resetData()
  }
  function toggleOptions(value: Classroom) {
    classroom.value = value
    void resetData()
  }

  return { stages, stage, classroom, list, resetData, coursesStage, toggleOptions }
}
