import { moduloListo } from '#nav/access/moduloListo'
import {
  apagarConDependientes,
  apagarIncompatibles,
  catalogoModulos,
  type Interruptores,
  type ModuloCatalogo,
  moduloActivo,
  moduloDelCatalogo,
} from '#nav/access/modulos'
import { buscar } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { asegurarPermisosModulo } from './permisosDispositivo'

const permisosDados = (clave: string) => asegurarPermisosModulo(clave, moduloDelCatalogo(clave)!.titulo)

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
    avisarApagados(modulo, servicio.interruptores, mapa)
  }
  await servicio.guardar(mapa)
}

/** What needs a module goes off with it, and doesn't come back by itself. */
function avisarApagados({ clave, titulo }: ModuloCatalogo, antes: Interruptores, ahora: Interruptores) {
  const tambien = catalogoModulos.filter(
    otro => otro.clave !== clave && moduloActivo(antes, otro.clave) && !moduloActivo(ahora, otro.clave),
  )
  if (tambien.length)
    mostrarBannerAviso({
      titulo: `Con ${titulo} se apagó también`,
      mensaje: tambien.map(otro => otro.titulo).join(', '),
      tono: 'aviso',
      segundos: 12,
      accion: { etiqueta: 'Deshacer', alPresionar: () => buscar('ServicioModulos').guardar(antes) },
    })
}

/** The modules of a type of business; asks for the device permissions that new ones need. */
export async function aplicarGiro(giro: string | undefined): Promise<void> {
  for (const clave of await buscar('ServicioModulos').aplicarGiro(giro)) await permisosDados(clave)
}
