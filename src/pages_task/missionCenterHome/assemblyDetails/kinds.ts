/*
 * Gives combinations and copies one shape and one set of actions, so that a page can work with
 * either through `kinds`. `read` fetches a record and maps it to a `Detail`; the other actions
 * send their change by id and return the server's answer.
 */
import { $http } from '@/services'
import type { CombinationDetail, Material } from '@contract/materials'

/** What the detail page shows of a combination and of a copy alike. */
export interface Detail {
  id: string
  groupId: string
  name: string
  text: string
  source: { name: string; avatar: string; time: string }
  combination?: CombinationDetail
}

/**
 * Keeps the whole record as well, which a copy's detail doesn't have.
 */
const ofCombination = (combination: CombinationDetail): Detail => ({
  id: combination.id,
  groupId: combination.material_product_id,
  name: combination.combination_name,
  text: combination.copywriting_content,
  source: { name: combination.copyResumeName, avatar: combination.copyresumeAvatar, time: combination.copyTime },
  combination,
})

const ofCopy = (copy: Material): Detail => ({
  id: copy.id,
  groupId: copy.material_product_id,
  name: copy.copy_name,
  text: copy.material_content,
  source: { name: copy.resume_name, avatar: copy.resume_avatar, time: copy.create_time },
})

/** By `titleIndex`. */
export const kinds = [
  {
    word: '组合',
    // The rest of the answer passes through, so a caller still sees why a read failed. The record
    // is mapped only after a success; otherwise `result` is undefined.
    async read(id: string) {
      const answer = await $http.get('/materialModule/findCombinationById', { id })
      return { ...answer, result: answer.success ? ofCombination(answer.result) : undefined }
    },
    // Renaming and rewriting share a path, and each sends only its own field beside the id.
    rename: (id: string, combination_name: string) =>
      $http.post('/materialModule/updateCombination', { id, combination_name }),
    rewrite: (id: string, copywriting_content: string) =>
      $http.post('/materialModule/updateCombination', { id, copywriting_content }),
    // The path takes a list, so a single id is wrapped in one.
    remove: (id: string) => $http.post('/materialModule/delBatchCombination', { list: [id] }),
  },
  {
    word: '文案',
    async read(id: string) {
      const answer = await $http.get('/materialModule/findMaterialById', { id })
      return { ...answer, result: answer.success ? ofCopy(answer.result) : undefined }
    },
    rename: (id: string, copy_name: string) => $http.post('/materialModule/updateMaterial', { id, copy_name }),
    rewrite: (id: string, material_content: string) =>
      $http.post('/materialModule/updateMaterial', { id, material_content }),
    remove: (id: string) => $http.post('/materialModule/delBatchMaterial', { list: [id] }),
  },
] as const
