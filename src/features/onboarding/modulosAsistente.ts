import {
  catalogoModulos,
  type Interruptores,
  interruptoresPorGiro,
  moduloActivo,
  normalizarInterruptores,
} from '#nav/access/modulos'

/** What every till has, in the words of the wizard. */
export const MODULOS_INCLUIDOS = [
  'Nueva Venta',
  'Productos',
  'Clientes',
  'Cobranza',
  'Almacén',
  'Reportes',
  'Proveedores',
  'Cortes',
  'Etiquetas',
]

const EXTRAS = ['credito', 'deudas', 'garantias_composturas', 'agenda_crm', 'flota', 'ahorros', 'tareas']

/** What a type of business has beyond that. */
export function modulosRecomendados(giro: string) {
  const [suyos, base] = [interruptoresPorGiro(giro), interruptoresPorGiro(undefined)]
  return catalogoModulos.filter(({ clave }) => suyos[clave] && !base[clave])
}

/** What else may be switched on from the start. The parking till stands alone. */
export function modulosExtra(giro: string) {
  const recomendados = modulosRecomendados(giro)
  return giro === 'estacionamiento'
    ? []
    : EXTRAS.flatMap(extra => catalogoModulos.find(({ clave }) => clave === extra) ?? []).filter(
        modulo => !recomendados.includes(modulo),
      )
}

/** What is in force once the wizard is done: all that belongs to the type, and what was chosen besides. */
export function modulosElegidos(giro: string, elegidos: Interruptores): Interruptores {
  const delGiro = interruptoresPorGiro(giro)
  if (giro === 'estacionamiento') return delGiro
  const mapa = catalogoModulos.map(({ clave }) => [clave, delGiro[clave] || moduloActivo(elegidos, clave)])
  return normalizarInterruptores(Object.fromEntries(mapa))
}
