/*
 * Shows one vehicle in full, or the summary of the fleet when there are several and none is
 * chosen. The choice belongs to the caller: the panel gets it in `elegida` and asks for another
 * through `alElegir`, so the selector, the failure buttons and the way back all end there.
 * `Detalle` then gathers data, driver, today's failures, photos, services and notes by the
 * vehicle's UUID. Notes, services and edits are entered in dialogs opened from it.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { useControlador } from '#nav/routes/pagina'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { SeccionEvidencias } from '#ui/files/SeccionEvidencias'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta } from '#ui/text/formato'
import { SeccionFallos } from '../day-sheet/SeccionFallos'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaFallos } from '../ListaHojasDia'
import { obtenerListaNotasUnidad, obtenerListaServicios } from '../ListaServicios'
import { modeloDe, obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { SeccionUnidad } from '../SeccionUnidad'
import { Volver } from '../Volver'
import { ContactoChofer } from './ContactoChofer'
import { abrirServicio } from './DialogoServicio'
import { FilaServicio } from './FilaServicio'
import { abrirFormularioUnidad } from './FormularioUnidad'
import { RetratoUnidad } from './FotoUnidad'
import { ResumenFlotilla } from './ResumenFlotilla'
import { NOMBRES_CARROCERIA, NOMBRES_CONDICION, textoKm } from './textosUnidad'

/**
 * Asks for the text alone; the author is the current user and the date is the moment of saving.
 */
async function agregarNota({ idUuid: unidad }: Unidad) {
  const texto = await ingresarTexto({ titulo: 'Nueva nota', etiqueta: 'Texto', lineas: 3 })
  // Stops both when the dialog is cancelled and when only spaces were typed. Otherwise the text is
  // saved as written, with its outer spaces.
  if (!texto?.trim()) return
  const notas = obtenerListaNotasUnidad()
  await notas.guardar(notas.nuevo({ unidad, texto, persona: obtenerListaUsuarios().yo, fecha: new Date() }))
}

/**
 * Notes are only added and read here; each shows who wrote it and when.
 */
const Notas = observer(({ unidad }: { unidad: Unidad }) => {
  const notas = obtenerListaNotasUnidad().deUnidad(unidad.idUuid)
  return (
    <Seccion
      titulo="Notas"
      icono="sticky_note_2_outlined"
      accesorio={<Boton icono="add" etiqueta="Agregar nota" alPresionar={() => agregarNota(unidad)} />}
    >
      {notas.length ? (
        notas.map(({ idUuid, texto, persona, fecha }) => (
          <FilaLista
            key={idUuid}
            completa
            icono="sticky_note_2_outlined"
            titulo={texto}
            datos={[obtenerListaUsuarios().nombreDe(persona), fechaCorta(fecha)]}
          />
        ))
      ) : (
        <span>Sin notas.</span>
      )}
    </Seccion>
  )
})

const Detalle = observer(({ unidad }: { unidad: Unidad }) => {
  // The UUID in the key keeps the photos of one vehicle from showing under another when the choice
  // changes on the same page.
  const fotos = useControlador(`FotosUnidad-${unidad.idUuid}`, () => papelesDe('flota_unidad', unidad.idUuid))
  const usuarios = obtenerListaUsuarios()
  const servicios = obtenerListaServicios().deUnidad(unidad.idUuid)
  // Only today's failures, the same reading that `PanelDetalle` uses for the other vehicles.
  const fallos = obtenerListaFallos().deHoy(unidad.idUuid)
  // The keys are the labels on screen and their order is the order of the rows. A value that is
  // empty, 0 or missing stays in the list and shows as a dash, so a consumption of 0 gives `—` and
  // not `0 L/100 km`.
  const datos = {
    Modelo: modeloDe(unidad),
    Placas: unidad.placas,
    NIV: unidad.niv,
    'Núm. motor': unidad.numeroMotor,
    Color: unidad.color,
    Tipo: NOMBRES_CARROCERIA[unidad.carroceria],
    Condición: NOMBRES_CONDICION[unidad.condicion],
    Odómetro: textoKm(unidad.odometroKm),
    Consumo: unidad.consumo && `${unidad.consumo} L/100 km`,
    Notas: unidad.notas,
  }
  // The driver is asked for without a day, and an empty name turns into `sin asignar`.
  return (
    <CuerpoColumnas
      columna1={
        <>
          <SeccionUnidad
            unidad={unidad}
            subtitulo={`Operador del día: ${
              usuarios.nombreDe(obtenerListaAsignaciones().choferDe(unidad.idUuid)) || 'sin asignar'
            }`}
            accesorio={
              <Boton
                icono="edit_outlined"
                etiqueta="Editar"
                alPresionar={() => abrirFormularioUnidad(unidad)}
              />
            }
          >
            <RetratoUnidad unidad={unidad} />
            <dl style={{ display: 'grid', gridTemplateColumns: 'auto 1fr', gap: '6px 16px', margin: 0 }}>
              {Object.entries(datos).map(([nombre, valor]) => (
                <div key={nombre} style={{ display: 'contents' }}>
                  <dt>{nombre}</dt>
                  <dd style={{ margin: 0, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
                    {valor || '—'}
                  </dd>
                </div>
              ))}
            </dl>
            <ContactoChofer unidad={unidad} />
          </SeccionUnidad>
          <SeccionFallos fallos={fallos} unidad={unidad} />
          <SeccionEvidencias de={fotos} />
        </>
      }
      columna2={
        <>
          <Seccion
            titulo="Historial / bitácora"
            icono="build_outlined"
            accesorio={
              <Boton icono="add" etiqueta="Registrar bitácora" alPresionar={() => abrirServicio(unidad)} />
            }
          >
            {servicios.length ? (
              servicios.map(servicio => (
                <FilaServicio key={servicio.idUuid} servicio={servicio} unidad={unidad} />
              ))
            ) : (
              <span>Sin servicios registrados.</span>
            )}
          </Seccion>
          <Notas unidad={unidad} />
        </>
      }
    />
  )
})

interface PropsPanel {
  /** UUID of the vehicle; empty for a look at all of them. */
  elegida: string
  /**
   * Gets the UUID of the vehicle to show, or an empty string to go back to the summary.
   */
  alElegir: (unidad: string) => void
  /** To where it was chosen; without it to all of them here. */
  alVolver?: () => void
}

/** All that is known of one vehicle, and how the others are. */
export const PanelDetalle = observer(({ elegida, alElegir, alVolver }: PropsPanel) => {
  const unidades = obtenerListaUnidades()
  const { activos } = unidades
  const varias = activos.length > 1
  // A UUID that is empty or not found leaves three cases: with one active vehicle that one is
  // shown, with several nothing is picked, and with none `activos[0]` is `undefined` as well.
  const unidad = unidades.porUuid(elegida) ?? (varias ? undefined : activos[0])
  // Keeps only the other vehicles that have failures today, one button each. The one on screen
  // counts as 0 because `Detalle` already lists its own. With Van open and two failures on Moto,
  // the only button reads `Moto · 2 fallos hoy`.
  const conFallo = activos.flatMap(({ idUuid, nombre }) => {
    const cuantos = idUuid === unidad?.idUuid ? 0 : obtenerListaFallos().deHoy(idUuid).length
    return cuantos
      ? { idUuid, texto: `${nombre} · ${cuantos} ${cuantos === 1 ? 'fallo' : 'fallos'} hoy` }
      : []
  })
  // Has to come before the next check, which takes a missing vehicle to mean that there are none
  // at all.
  if (!unidad && varias) return <ResumenFlotilla alElegir={alElegir} />
  if (!unidad) return <p style={{ padding: 16 }}>No hay unidades. Créalas en la pestaña Unidades.</p>
  // The way back goes where the caller says, else it empties the choice. With a single vehicle and
  // no `alVolver` it is left out, since emptying the choice would lead to the same vehicle again.
  // The key on `Detalle` mounts it anew for each vehicle, so nothing held inside passes from one
  // to the next.
  return (
    <>
      {(varias || alVolver) && <Volver etiqueta="Flotilla" alPresionar={alVolver ?? (() => alElegir(''))} />}
      {varias && (
        <div style={{ maxWidth: 420, padding: '12px 16px 0' }}>
          <Desplegable
            etiqueta="Cambiar unidad"
            valor={unidad.idUuid}
            opciones={activos.map(({ idUuid, nombre, placas }) => ({
              valor: idUuid,
              etiqueta: nombre,
              detalle: placas,
            }))}
            alCambiar={alElegir}
          />
        </div>
      )}
      {conFallo.length > 0 && (
        <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8, padding: '8px 16px 0' }}>
          {conFallo.map(({ idUuid, texto }) => (
            <Boton
              key={idUuid}
              icono="report_problem_outlined"
              etiqueta={texto}
              destructivo
              alPresionar={() => alElegir(idUuid)}
            />
          ))}
        </div>
      )}
      <Detalle key={unidad.idUuid} unidad={unidad} />
    </>
  )
})
