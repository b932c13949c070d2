import { esVenta } from '#business/document/DocumentoVenta'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { terminosVigentesAceptados } from '#data/settings/terminos'
import { aceptarTerminosSiFalta } from '#features/onboarding/aceptarTerminos'
import { navegador } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { novedadesSinVer } from './news/mostrarNovedades'
import { avisarTelemetria } from './privacy/avisarTelemetria'
import { recorridosOfrecidos } from './tours/CatalogoRecorridos'
import { obtenerRecorridos } from './tours/ControladorRecorridos'
import { recorridosVistos } from './tours/recorridosVistos'

const enInicio = () =>
  navegador.tope === navegador.shell &&
  buscar('EstadoPestanasVentas').pestanaActual === 'inicio' &&
  !requiereAsistenteInicial()

/** Nobody has sold anything here, as far as anybody can know: what other tills sold has come by now. */
async function esTiendaNueva(): Promise<boolean> {
  const conCuenta = Boolean(buscar('EstadoSesion').token)
  if (conCuenta && !buscarOpcional('ServicioSincronizacion')?.alDia) return false
  await buscar('ListaVentas').carga
  return !buscar('ListaVentas').todos.some(esVenta)
}

let ocupado = false
let ofrecido = false

/**
 * What the home screen has to say to whoever comes in, one after the other and never over something else: terms, what is
 * sent, what is new. Then, once a run, the way to the first sale.
 */
export async function recibir(): Promise<void> {
  if (ocupado) return
  ocupado = true
  try {
    for (const decir of [aceptarTerminosSiFalta, avisarTelemetria, novedadesSinVer])
      if (enInicio()) await decir()
    if (ofrecido || !enInicio() || !terminosVigentesAceptados()) return
    const recorrido = recorridosOfrecidos().find(({ id }) => id === 'primera_venta')
    if (!recorrido || recorridosVistos().includes(recorrido.id) || !(await esTiendaNueva())) return
    if (!enInicio()) return
    ofrecido = true
    obtenerRecorridos().iniciar(recorrido, { automatico: true })
  } finally {
    ocupado = false
  }
}
