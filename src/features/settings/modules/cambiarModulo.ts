import { compareStructural } from 'mobx'
import { moduloListo } from '#nav/access/moduloListo'
import {
  apagarConDependientes,
  apagarIncompatibles,
  catalogoModulos,
  type Interruptores,
  loQueLeFalta,
  type ModuloCatalogo,
  moduloActivo,
  moduloDelCatalogo,
  normalizarInterruptores,
} from '#nav/access/modulos'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { asegurarPermisosModulo } from './permisosDispositivo'

const permisosDados = (clave: string) => asegurarPermisosModulo(clave, moduloDelCatalogo(clave)!.titulo)

/** Under which name is kept what had to make room for a module. */
const cedieronA = (clave: string) => `cedieron_a_${clave}`

/** The only way to switch one module. */
export async function cambiarModulo(clave: string, encender: boolean): Promise<void> {
  const servicio = buscar('ServicioModulos')
  const modulo = moduloDelCatalogo(clave)
  if (!modulo) return
  if (encender && !moduloListo(clave))
    return mostrarAviso('Módulos', `${modulo.titulo} aún no está lista: se podrá encender cuando lo esté.`)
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

  const antes = servicio.interruptores
  const conAntes = servicio.apagadosCon
  const mapa = { ...antes }
  // Whoever switches one himself has decided about it.
  const apagadosCon = Object.fromEntries(
    Object.entries(servicio.apagadosCon).map(([otro, suyos]) => [otro, suyos.filter(uno => uno !== clave)]),
  )
  if (encender) {
    mapa[clave] = true
    if (clave === 'almacen') mapa.compras = true
    const apagados = apagarIncompatibles(mapa, clave)
    if (apagados.length > 0) {
      const titulos = apagados.join(', ')
      mostrarAviso('Módulos', `Se apagó ${titulos}: no puede usarse a la vez que ${modulo.titulo}.`)
    }
  } else apagarConDependientes(mapa, clave)

  const seFueron = catalogoModulos.filter(
    otro => moduloActivo(antes, otro.clave) && !moduloActivo(mapa, otro.clave),
  )
  const tambien = seFueron.filter(otro => otro !== modulo)
  /** To how it was before, but for what is switched from now on. */
  const volverA = (previo: Interruptores) => () =>
    servicio.guardar(
      normalizarInterruptores(sinEseCambio(servicio.interruptores, previo, mapa)),
      sinEseCambio(servicio.apagadosCon, conAntes, apagadosCon),
    )
  if (!encender && tambien.length) {
    apagadosCon[clave] = tambien.map(otro => otro.clave)
    avisarOtros(`Con ${modulo.titulo} se apagó también`, tambien, volverA(antes))
  }
  const yaCaben = [...(encender ? [clave] : []), ...seFueron.map(otro => cedieronA(otro.clave))]
  const sinEllos = { ...mapa }
  const esperaban = yaCaben.flatMap(motivo => apagadosCon[motivo] ?? [])
  const vuelven = encenderConEl(mapa, esperaban)
  for (const motivo of yaCaben) delete apagadosCon[motivo]
  // What needs another module that is off as well comes back with that one.
  for (const otro of esperaban) {
    const [falta] = moduloActivo(mapa, otro) ? [] : loQueLeFalta(mapa, otro)
    if (falta) apagadosCon[falta.clave] = [...(apagadosCon[falta.clave] ?? []), otro]
  }
  if (vuelven.length)
    avisarOtros(
      encender ? `Con ${modulo.titulo} volvió también` : `Sin ${modulo.titulo} volvió`,
      vuelven,
      volverA(sinEllos),
    )
  // A till that takes the place of another gives it back when it goes.
  if (encender && modulo.excluye && tambien.length)
    apagadosCon[cedieronA(clave)] = tambien.map(otro => otro.clave)
  // The car park's till that made room for the shop's has its passes and rates when it comes back.
  const caja = encender && seFueron.find(otro => otro.excluye)
  if (caja) apagadosCon[caja.clave] = seFueron.filter(otro => otro !== caja).map(otro => otro.clave)
  await servicio.guardar(mapa, apagadosCon)
  buscarOpcional('ControladorRecorridos')?.notificar('modulo_vavo_cambiado')
}

/** What went off with a module comes back with it, as far as it has all that it needs. Changes the map given. */
function encenderConEl(mapa: Record<string, boolean>, claves: readonly string[]): ModuloCatalogo[] {
  const siguiente = catalogoModulos.find(
    ({ clave, requiere = [] }) =>
      claves.includes(clave) &&
      !moduloActivo(mapa, clave) &&
      requiere.every(suyo => moduloActivo(mapa, suyo)) &&
      !apagarIncompatibles({ ...mapa }, clave).length,
  )
  if (!siguiente) return []
  mapa[siguiente.clave] = true
  return [siguiente, ...encenderConEl(mapa, claves)]
}

/** What stands now, with all that changed from `antes` to `despues` as it was before. */
const sinEseCambio = <V>(
  ahora: Readonly<Record<string, V>>,
  antes: Readonly<Record<string, V>>,
  despues: Readonly<Record<string, V>>,
): Record<string, V> => {
  const cambio = ([clave]: [string, V]) => !compareStructural(antes[clave], despues[clave])
  const quedan = Object.entries(ahora).filter(uno => !cambio(uno))
  return Object.fromEntries([...quedan, ...Object.entries(antes).filter(cambio)])
}

/** A notice has three short lines on a phone. */
const SE_NOMBRAN = 2

const nombrar = (titulos: readonly string[]): string =>
  titulos.length > SE_NOMBRAN + 1
    ? `${titulos.slice(0, SE_NOMBRAN).join(', ')} y ${titulos.length - SE_NOMBRAN} más`
    : titulos.join(', ')

/** One switch has moved others: they are named, and it can be taken back. */
function avisarOtros(titulo: string, otros: readonly ModuloCatalogo[], deshacer: () => Promise<void>) {
  const visibles = otros.filter(({ clave }) => moduloListo(clave))
  if (visibles.length)
    mostrarBannerAviso({
      titulo,
      mensaje: nombrar(visibles.map(otro => otro.titulo)),
      tono: 'aviso',
      segundos: 12,
      accion: { etiqueta: 'Deshacer', alPresionar: deshacer },
    })
}

/** The modules of a type of business; asks for the device permissions that new ones need. */
export async function aplicarGiro(giro: string | undefined): Promise<void> {
  const nuevos = await buscar('ServicioModulos').aplicarGiro(giro)
  buscarOpcional('ControladorRecorridos')?.notificar('modulo_vavo_cambiado')
  for (const clave of nuevos) await permisosDados(clave)
}
