/**
 * A notice that the service is offered in Zhengzhou only for now.
 */
export const helpNote = '说明：此项目目前只针对郑州提供该服务。'
