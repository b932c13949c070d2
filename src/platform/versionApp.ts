/*
 * Hands on the version and `compilacion` that package.json holds.
 */
import { compilacion, version } from '../../package.json'
import type { VersionApp } from './Sistema'

export const versionApp: VersionApp = { version, compilacion }
