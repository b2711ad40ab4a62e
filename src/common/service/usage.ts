import { $http } from './http'

/** The steps on which it is counted how far people come. */
const steps = {
  signIn: 1,
  guideSeen: 2,
  registration: 3,
  invitation: 15,
  publication: 30,
  taskType: 31,
  taskContent: 32,
}

/** Nobody waits for it, and it may get lost. */
export const countStep = (step: keyof typeof steps) =>
  void $http.post('/global/public/buriedPoint/save', { type: steps[step] }).catch(() => {})
