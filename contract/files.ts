import type { ApiResponse } from './api'

export interface UploadTarget {
  attributionId: string
  firstPath: string
  secondPath: string
  tableName: string
  fileName: string
}

export interface FilesApi {
  /** The ticket for one file: `token` stands beside `result`, which names where the file will lie. */
  'POST /sys/file/uploadQiNiu': {
    sent: UploadTarget
    answer: ApiResponse<{ fileSrc: string }> & { token: string }
  }
}
