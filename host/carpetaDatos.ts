import os from 'node:os'
import path from 'node:path'

/** Where the operating system wants a program to keep its user's data. */
export function carpetaDatos({ platform, env }: Pick<NodeJS.Process, 'platform' | 'env'> = process): string {
  const casa = os.homedir()
  if (platform === 'win32')
    return path.join(env.LOCALAPPDATA ?? path.join(casa, 'AppData', 'Local'), 'Tiendora')
  if (platform === 'darwin') return path.join(casa, 'Library', 'Application Support', 'Tiendora')
  return path.join(env.XDG_DATA_HOME || path.join(casa, '.local', 'share'), 'tiendora')
}
