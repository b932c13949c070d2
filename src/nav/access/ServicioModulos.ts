import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { buscar } from '#app/registry'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/avisos'
import {
  apagarConDependientes,
  apagarIncompatibles,
  cargarInterruptores,
  type Interruptores,
  interruptoresPorGiro,
  moduloActivo,
  moduloDelCatalogo,
} from './modulos'
import { asegurarPermisosModulo } from './permisosDispositivo'

declare module '#app/registry' {
  interface Servicios {
    ServicioModulos: ServicioModulos
  }
}

const CLAVE_MODULOS = 'vavo.modulos'
const CLAVE_GIRO = 'vavo.tipo_negocio'

/** The module switches and the type of business in force. */
export class ServicioModulos {
  giro: string | undefined
  interruptores: Interruptores = {}

  constructor() {
    makeAutoObservable(this, { interruptores: observableRef }, { autoBind: true })
    this.cargar()
  }

  cargar() {
    const { preferencias } = plataforma()
    const giro = preferencias.leer(CLAVE_GIRO)
    this.giro = typeof giro === 'string' && giro ? giro : undefined
    this.interruptores = cargarInterruptores(preferencias.leer(CLAVE_MODULOS), this.giro)
  }

  activo(clave: string): boolean {
    return moduloActivo(this.interruptores, clave)
  }

  async guardar(interruptores: Interruptores) {
    this.interruptores = interruptores
    await plataforma().preferencias.guardar(CLAVE_MODULOS, JSON.stringify(interruptores))
  }

  async fijarGiro(giro: string | undefined) {
    this.giro = giro || undefined
    const { preferencias } = plataforma()
    await (giro ? preferencias.guardar(CLAVE_GIRO, giro) : preferencias.quitar(CLAVE_GIRO))
  }

  /** The type of business with the modules that belong to it; asks for the device permissions that new ones need. */
  async aplicarGiro(giro: string | undefined) {
    const antes = this.interruptores
    await this.fijarGiro(giro)
    await this.guardar(interruptoresPorGiro(giro))
    runInAction(() => this.cargar())
    for (const clave of Object.keys(this.interruptores)) {
      if (!moduloActivo(antes, clave) && this.activo(clave)) await permisosDados(clave)
    }
  }
}

const permisosDados = (clave: string) => asegurarPermisosModulo(clave, moduloDelCatalogo(clave)!.titulo)

/** The only way to switch one module. */
export async function cambiarModulo(clave: string, encender: boolean): Promise<void> {
  const servicio = buscar('ServicioModulos')
  const modulo = moduloDelCatalogo(clave)
  if (!modulo) return
  if (encender && !(await permisosDados(clave))) {
    if (clave === 'monitoreo') {
      mostrarAviso('Permiso', `${modulo.titulo} necesita ubicación «Permitir todo el tiempo».`)
      return
    }
    mostrarAviso('Permiso', `Falta un permiso de ${modulo.titulo}; puedes darlo después en Ajustes.`)
  }
  if (clave === 'compras' && !encender && servicio.activo('almacen')) {
    mostrarAviso('Proveedores', 'Con Almacén encendido, Proveedores se queda a la vista.')
    return
  }

  const mapa = { ...servicio.interruptores }
  if (encender) {
    mapa[clave] = true
    if (clave === 'almacen') mapa.compras = true
    const apagados = apagarIncompatibles(mapa, clave)
    if (apagados.length > 0) {
      const titulos = apagados.join(', ')
      mostrarAviso('Módulos', `Se apagó ${titulos}: no puede usarse a la vez que ${modulo.titulo}.`)
    }
  } else {
    apagarConDependientes(mapa, clave)
  }
  await servicio.guardar(mapa)
}
