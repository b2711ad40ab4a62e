import type { ApiResponse, Endpoint } from './envelope'

export interface UploadTarget {
  attributionId: string
  firstPath: string
  secondPath: string
  tableName: string
  fileName: string
}

/** A file that stands in the file table of a record. `fileSrc` is its place on the file host. */
export interface AttachedFile {
  id: string
  fileSrc: string
  fileName: string
}

export interface FilesApi {
  /** The ticket for one file: `token` stands beside `result`, which names where the file will lie. */
  'POST /sys/file/uploadQiNiu': {
    sent: UploadTarget
    answer: ApiResponse<{ fileSrc: string }> & { token: string }
  }

  /** The files of a record, in the order in which they were added. */
  'GET /sys/file/list': Endpoint<{ tableName: string; attributionId: string }, AttachedFile[]>
  /** Puts a file that has arrived in the storage into the table and under the record of its ticket. */
  'POST /sys/file/add': Endpoint<{ fileSrc: string }, AttachedFile>
  'DELETE /sys/file/delete': Endpoint<{ id: string }, null>
}

declare module './envelope' {
  interface Api extends FilesApi {}
}
