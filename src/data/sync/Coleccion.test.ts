/*
 * Puts random changes to a `Coleccion` and to a plain array, and compares the two after each
 * round. Both live through all rounds, so the index built by the first color lookup must then
 * follow later changes.
 */
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import { Coleccion } from './Coleccion'

interface Cosa {
  readonly idUuid: string
  readonly colores: readonly string[]
}

it('finds what is there, in its order, whatever was added, changed and taken out', () => {
  const azar = new Azar(3)
  const coleccion = new Coleccion<Cosa>({ color: ({ colores }) => colores })
  let cuaderno: Cosa[] = []
  const colores = ['rojo', 'verde', 'azul']
  for (let vuelta = 0; vuelta < 3000; vuelta++) {
    const uuids = Array.from({ length: azar.entero(1, 3) }, () => String(azar.entero(1, 40)))
    if (azar.siguiente() < 0.5) {
      const nuevas = uuids.map(idUuid => ({ idUuid, colores: colores.filter(() => azar.siguiente() < 0.4) }))
      coleccion.poner(nuevas)
      // One by one, as a UUID may come twice in a batch: the later record wins, in the first one's
      // place.
      for (const nueva of nuevas) {
        const lugar = cuaderno.findIndex(({ idUuid }) => idUuid === nueva.idUuid)
        cuaderno = lugar < 0 ? [...cuaderno, nueva] : cuaderno.with(lugar, nueva)
      }
    } else {
      // Asked before `cuaderno` drops them, or the expected answer would always be false.
      expect(coleccion.quitar(uuids)).toBe(cuaderno.some(({ idUuid }) => uuids.includes(idUuid)))
      cuaderno = cuaderno.filter(({ idUuid }) => !uuids.includes(idUuid))
    }
    expect(coleccion.todos).toEqual(cuaderno)
    const [uuid = '', color = ''] = [uuids[0], azar.uno(colores)]
    expect(coleccion.porUuid(uuid)).toBe(cuaderno.find(({ idUuid }) => idUuid === uuid))
    // Sets, as `por` doesn't keep the list's order: if 1 is red and 0 turns red later, it gives 1,
    // 0.
    const suyas = new Set(cuaderno.filter(cosa => cosa.colores.includes(color)))
    expect(new Set(coleccion.por('color', color))).toEqual(suyas)
  }
})
