import { when } from 'mobx'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { buscarPagina } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { hayDestinos, sePreguntaron } from '../destinosAviso'

const entrando = () => buscarPagina(navegador.pagina?.nombre ?? '')?.libre === true
/** In which branch the device stands, say: both are asked when all has come. */
const respondeOtraCosa = () => navegador.tope?.esPagina === false

/** As soon as the cloud has told what it knows, which may be long before he has chosen his PIN … */
const seSabe = () =>
  esCuentaDelDueno() &&
  buscar('ServicioSincronizacion').alDia &&
  buscar('ConfiguracionNegocio').cargada &&
  !entrando() &&
  !respondeOtraCosa()

/** … an owner who names nobody is asked, once each time that he signs in, unless he is at work already. */
export async function preguntarCanales(): Promise<never> {
  for (;;) {
    await when(seSabe)
    // The other question may have waited for the same moment.
    if (!seSabe()) continue
    if (!sePreguntaron() && !hayDestinos() && navegador.tope?.ruta === '/') void abrirRuta('/canal-plancito')
    await when(() => !esCuentaDelDueno())
  }
}
