import { $tool } from '@/services'
import { $db } from './db'
import { store } from './store'
import { tools } from './tool'
import './classes.css'

/**
 * What other builds of the app call and nobody here does lies in this folder, and keeps its names and its ways. Pages
 * here find all they need in `@/services`.
 */
export const forOtherBuilds = { $db, $tool: { ...$tool, ...tools }, $store: store }
