import { when } from 'mobx'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { hayDestinos, sePreguntaron } from '../destinosAviso'

/** As soon as the cloud has told what it knows … */
const seSabe = () =>
  esCuentaDelDueno() && buscar('ServicioSincronizacion').alDia && buscar('ConfiguracionNegocio').cargada

/** … an owner who names nobody is asked, once each time that he signs in, unless he is at work already. */
export async function preguntarCanales(): Promise<never> {
  for (;;) {
    await when(seSabe)
    if (!sePreguntaron() && !hayDestinos() && navegador.tope?.ruta === '/') void abrirRuta('/canal-plancito')
    await when(() => !esCuentaDelDueno())
  }
}
