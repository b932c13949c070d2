import { makeAutoObservable, observableRef } from 'mobx'
import { acotar, leerJson, leerObjeto, leerRealFlexible } from '#data/database/valores'
import type { ValorPreferencia } from '#platform/AlmacenClaveValor'
import { plataforma } from '#platform/Plataforma'
import { leerRollo, type Rollo, type RollosConocidos } from './Rollo'

const CLAVES = {
  oscuridad: 'niimbot_densidad',
  desfase: 'niimbot_desfase_mm',
  colaPrimero: 'niimbot_cola_primero',
  rolloManual: 'niimbot_rollo_manual',
  asociados: 'niimbot_rollos_asociados',
} as const

const leer = (ajuste: keyof typeof CLAVES) => plataforma().preferencias.leer(CLAVES[ajuste])
const guardar = (ajuste: keyof typeof CLAVES, valor: ValorPreferencia) =>
  plataforma().preferencias.guardar(CLAVES[ajuste], valor)

/** How this device prints cable labels. */
export class AjustesRotulos {
  /** 1 to 3. */
  oscuridad = acotar(Math.round(leerRealFlexible(leer('oscuridad')) ?? 2), 1, 3)
  /** By how much the text is moved along the tape, in steps of half a millimetre. */
  desfase = acotar(leerRealFlexible(leer('desfase')) ?? 0, -10, 10)
  /** The tail leaves the printer before the flag. */
  colaPrimero = leer('colaPrimero') === true
  /** Chosen by hand. */
  rolloManual = leerRollo(leer('rolloManual'))
  /** By the code on its chip, what size a roll is that the program didn't know. */
  asociados: RollosConocidos = Object.fromEntries(
    Object.entries(leerObjeto(leerJson(leer('asociados')))).flatMap(([codigo, valor]) => {
      const rollo = leerRollo(valor)
      return rollo ? [[codigo, rollo]] : []
    }),
  )

  constructor() {
    makeAutoObservable(this, { rolloManual: observableRef, asociados: observableRef }, { autoBind: true })
  }

  fijarOscuridad(oscuridad: number) {
    this.oscuridad = acotar(Math.round(oscuridad), 1, 3)
    return guardar('oscuridad', this.oscuridad)
  }

  fijarDesfase(mm: number) {
    const medios = Math.sign(mm) * Math.round(Math.abs(mm) * 2)
    this.desfase = acotar(medios / 2, -10, 10)
    return guardar('desfase', this.desfase)
  }

  fijarColaPrimero(colaPrimero: boolean) {
    this.colaPrimero = colaPrimero
    return guardar('colaPrimero', colaPrimero)
  }

  fijarRolloManual(rollo: Rollo) {
    this.rolloManual = rollo
    return guardar('rolloManual', JSON.stringify(rollo))
  }

  asociar(codigo: string, rollo: Rollo) {
    this.asociados = { ...this.asociados, [codigo]: rollo }
    return guardar('asociados', JSON.stringify(this.asociados))
  }
}
