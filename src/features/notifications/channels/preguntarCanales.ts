import { when } from 'mobx'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { hayDestinos } from '../destinosAviso'
import { CLAVE_PREGUNTADO } from './nuevoFormularioCanales'

/** As soon as the cloud has told what it knows … */
const seSabe = () =>
  esCuentaDelDueno() && buscar('ServicioSincronizacion').alDia && buscar('ConfiguracionNegocio').cargada

/** … an owner who names nobody is asked, once on each device, unless he is at work already. */
export async function preguntarCanales(): Promise<void> {
  const { preferencias } = plataforma()
  if (preferencias.leer(CLAVE_PREGUNTADO)) return
  await when(seSabe)
  if (!hayDestinos() && navegador.tope?.ruta === '/') await abrirRuta('/canal-plancito')
}
