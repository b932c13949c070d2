/*
 * Warns on a sheet's page that some of its materials are neither charged nor quoted yet, with
 * their total and one way out. `esperaCobro` picks that way: a sheet still waiting for its charge
 * goes to `cobrarHoja`, any other has the materials moved to a new sheet. With nothing missing it
 * renders nothing, so the caller need not check first.
 */
import { observer } from 'mobx-react-lite'
import { tienePermiso } from '#nav/access/permisos'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { esperaCobro, type Hoja, totalMateriales } from '../ListaHojas'
import { pasarAOtraHoja, queFalta, sinCobrar, textoMateriales } from '../sinCobrar'
import { cobrarHoja } from './accionesHoja'

/** What came onto the sheet after it had ended, and the way to charge it. */
export const MaterialesSinCobrar = observer(({ hoja }: { hoja: Hoja }) => {
  const faltan = sinCobrar(hoja)
  if (!faltan.length) return null
  // Chooses the subtitle and the button; `porHacer` supplies the verb, as in "cobrar" + "los" =
  // "cobrarlos".
  const porCobrar = esperaCobro(hoja)
  const porHacer = queFalta(hoja)
  const pasar = async () => {
    // Without a new sheet nothing is opened or announced; otherwise its page opens before the
    // notice that tells to close it.
    const nueva = await pasarAOtraHoja(hoja)
    if (!nueva) return
    await abrirRegistro('/crm-servicio-detalle', nueva)
    avisarHecho(`Están en una hoja nueva: ciérrala para ${porHacer}los`)
  }
  return (
    <Seccion
      titulo={`Materiales sin ${porHacer}: ${formatearDinero(totalMateriales(faltan))}`}
      subtitulo={
        porCobrar
          ? `El trabajo se terminó sin ${porHacer}los.`
          : 'Llegaron de otro equipo cuando la hoja ya estaba cerrada.'
      }
      icono="warning_amber_rounded"
    >
      <span>{textoMateriales(faltan)}</span>
      <div>
        {porCobrar ? (
          tienePermiso('pag.ventas.crear') && (
            <Boton
              icono={porHacer === 'cobrar' ? 'point_of_sale' : 'request_quote_outlined'}
              etiqueta={porHacer === 'cobrar' ? 'Cobrar' : 'Cotizar'}
              variante="relleno"
              alPresionar={() => cobrarHoja(hoja)}
            />
          )
        ) : (
          <Boton icono="redo" etiqueta="Pasar a otra hoja" alPresionar={pasar} />
        )}
      </div>
    </Seccion>
  )
})
