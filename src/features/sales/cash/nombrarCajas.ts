import type { CierreCaja } from './ListaCierres'

type DeQuien = Pick<CierreCaja, 'idUuid' | 'equipo' | 'caja'>

/**
 * What the till of each of these is called; '' is this one. Where several have no name they are numbered, in the order in which they first
 * told something: two cuts bear the same number, and only the till tells them apart.
 */
export function nombrarCajas(cierres: readonly DeQuien[], esta?: string): (cierre: DeQuien) => string {
  const nombres = new Map<string, string>()
  // In the order of their birth; who got a name later has it for what went before, too.
  const enOrden = [...cierres].sort((a, b) => (a.idUuid < b.idUuid ? -1 : 1))
  for (const { equipo, caja } of enOrden) nombres.set(equipo, caja || nombres.get(equipo) || '')
  const sinNombre = [...nombres].filter(([equipo, nombre]) => equipo !== esta && !nombre)
  for (const [i, [equipo]] of sinNombre.entries())
    nombres.set(equipo, sinNombre.length > 1 ? `Otra caja ${i + 1}` : 'Otra caja')
  return ({ equipo, caja }) => (equipo === esta ? '' : caja || nombres.get(equipo)!)
}
