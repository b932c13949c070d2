import { reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { tomarPerdidas } from '#data/sync/cuidarCola'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { textoDisputas, tituloEntrada } from './textosCola'

/** Somebody else changed the same after the user did, and that holds: he is told once, wherever he is. */
export function avisarPerdidas(): void {
  const sincronizacion = buscar('ServicioSincronizacion')
  const listo = () => !sincronizacion.enCurso && buscar('EstadoSesion').tieneSesion && baseLocalAbierta()
  reaction(listo, base => base && void contar().catch(() => {}))
}

async function contar() {
  const perdidas = await tomarPerdidas()
  const [primera] = perdidas
  if (!primera) return
  const detalle = `${tituloEntrada(primera)} · ${textoDisputas(primera)}`
  mostrarBannerAviso({
    titulo: 'Otro equipo lo cambió después',
    mensaje: perdidas.length > 1 ? `${detalle}, y ${perdidas.length - 1} más` : detalle,
    tono: 'aviso',
    segundos: 15,
    accion: { etiqueta: 'Ver', alPresionar: () => abrirRuta('/sincronizacion') },
  })
}
