import { when } from 'mobx'
import { buscarPagina } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { esRutaShell } from '#nav/routes/rutas'
import { avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'

/** The till is a page, and a tab of the home screen. */
const enCaja = () => {
  const { nombre = '', consulta } = navegador.pagina ?? {}
  return esRutaShell(nombre) ? consulta?.tab === 'crear' : buscarPagina(nombre)?.tab === 'crearVenta'
}

/**
 * Many labels take their time, and by then somebody may be selling: a dialog would take what he types. It waits
 * until he leaves the till, or asks for it.
 */
export async function sinEstorbarVenta(): Promise<void> {
  if (!enCaja()) return
  const mensaje = 'Se imprimen cuando salgas de la venta.'
  const pedidas = new Promise<void>(alPresionar =>
    mostrarBannerAviso({
      titulo: 'Etiquetas listas',
      mensaje,
      tono: 'info',
      // As long as they wait.
      segundos: 86_400,
      insiste: true,
      accion: { etiqueta: 'Imprimir ya', alPresionar },
    }),
  )
  await Promise.race([pedidas, when(() => !enCaja())])
  avisos.retirar(mensaje)
}
