/*
 * Joins the page tables of the shell, the system and the feature areas into one flat array and
 * hands it to `fijarLugares` as soon as the module is evaluated. Nothing is exported:
 * `iniciar.tsx` imports it for that call alone, which has therefore run before `iniciarApp` looks
 * up a route or opens the first one. A new area needs both its import and its spread below; with
 * the import alone its pages stay out of the table.
 */
import { lugares as access } from '#features/access/lugares'
import { lugares as accounts } from '#features/accounts/lugares'
import { lugares as assistant } from '#features/assistant/lugares'
import { lugares as autoparts } from '#features/autoparts/lugares'
import { lugares as cardTerminal } from '#features/card-terminal/lugares'
import { lugares as catalogue } from '#features/catalogue/lugares'
import { lugares as crm } from '#features/crm/lugares'
import { lugares as customers } from '#features/customers/lugares'
import { lugares as devices } from '#features/devices/lugares'
import { lugares as fleet } from '#features/fleet/lugares'
import { lugares as invoicing } from '#features/invoicing/lugares'
import { lugares as modules } from '#features/modules/lugares'
import { lugares as notifications } from '#features/notifications/lugares'
import { lugares as onboarding } from '#features/onboarding/lugares'
import { lugares as pos } from '#features/pos/lugares'
import { lugares as printing } from '#features/printing/lugares'
import { lugares as reports } from '#features/reports/lugares'
import { lugares as sales } from '#features/sales/lugares'
import { lugares as settings } from '#features/settings/lugares'
import { lugares as suppliers } from '#features/suppliers/lugares'
import { lugares as syncStatus } from '#features/sync-status/lugares'
import { lugares as timeClock } from '#features/time-clock/lugares'
import { lugares as warehouse } from '#features/warehouse/lugares'
import type { Lugar } from '#nav/routes/lugares'
import { fijarLugares } from '#nav/routes/lugares'
import { lugares as shell } from '#shell/lugares'
import { lugares as system } from '#system/lugares'

/**
 * `iniciarApp` opens this same path by its literal text, so both must change together. The import
 * sits inside a function, so the screen's code is asked for when `pagina` is called, not while the
 * table is built.
 */
const arranque: Lugar = { ruta: '/arranque', libre: true, pagina: () => import('#app/PantallaArranque') }

/** The tables of all areas, in the order in which the searches list them. */
fijarLugares([
  arranque,
  ...shell,
  ...customers,
  ...suppliers,
  ...warehouse,
  ...catalogue,
  ...autoparts,
  ...printing,
  ...pos,
  ...sales,
  ...accounts,
  ...reports,
  ...crm,
  ...fleet,
  ...timeClock,
  ...modules,
  ...invoicing,
  ...notifications,
  ...cardTerminal,
  ...assistant,
  ...devices,
  ...access,
  ...syncStatus,
  ...settings,
  ...onboarding,
  ...system,
])
