/*
 * Enters or edits a maintenance service of a vehicle, together with its papers. abrirServicio
 * opens the dialog and waits for its end; the dialog holds a form for the fields and a separate
 * store for the papers, tied to each other only by the service's UUID. That UUID is fixed before
 * the first paper is added, since papers are kept at once and the service only on saving. If a new
 * service is given up, its papers are therefore emptied before the dialog closes; otherwise the
 * saved service goes back to abrirServicio, which tells how many papers came with it.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { nuevoUuid } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoCampo } from '#ui/fields/MarcoCampo'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { Campo } from '#ui/forms/Campo'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { contar } from '#ui/lists/NombreRegistros'
import { leerDinero } from '#ui/text/formato'
import { obtenerListaServicios, type Servicio, TIPOS_SERVICIO } from '../ListaServicios'
import type { Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'

/** `id`: of a new one, whose papers may be there before it is. */
function nuevoFormularioServicio(unidad: Unidad, id: string, servicio?: Servicio) {
  const servicios = obtenerListaServicios()
  // For a new service this only supplies the first values of the fields. The record that gets
  // saved is made in `guardar`, with the UUID its papers already have.
  const visto = servicio ?? servicios.nuevo({ unidad: unidad.idUuid, fecha: new Date() })
  const { tipo, titulo, fecha, mecanico, marcaPieza, proveedor, numeroSerie, notas } = visto
  // A new service starts from the vehicle's present reading, an edited one keeps its own. A
  // reading of 0 shows as an empty field, whereas a cost of 0 shows as '0', because only an
  // undefined cost means that none was given.
  const odometro = servicio ? servicio.odometroKm : unidad.odometroKm
  return new Formulario(
    {
      tipo,
      titulo,
      fecha,
      mecanico,
      marcaPieza,
      proveedor,
      numeroSerie,
      notas,
      odometroKm: odometro ? String(odometro) : '',
      costo: visto.costo === undefined ? '' : String(visto.costo),
      garantiaPieza: visto.garantiaPieza,
      garantiaServicio: visto.garantiaServicio,
    },
    {
      campos: {
        odometroKm: { etiqueta: 'Odómetro (km)', tipo: 'decimal', invalido: 'Escribe los kilómetros' },
        mecanico: { etiqueta: 'Mecánico / taller' },
        marcaPieza: { etiqueta: 'Marca de la pieza', pista: 'Ej. Monroe, Bosch…' },
        proveedor: { etiqueta: 'Proveedor' },
        numeroSerie: { etiqueta: 'Nº serie / lote' },
        costo: { etiqueta: 'Costo', tipo: 'dinero', invalido: 'Escribe el costo' },
        notas: { etiqueta: 'Notas / detalle', pista: 'Posición, observaciones, factura…', lineas: 2 },
      },
      // The title is required just where the dialog shows its field, and blanks alone don't count
      // as one.
      revisar: datos =>
        datos.tipo === 'OTRO' && !datos.titulo.trim()
          ? { campo: 'titulo', mensaje: 'Indica el título del servicio' }
          : undefined,
      guardar: ({ odometroKm, costo, ...datos }) => {
        // The right is checked on saving, whichever way the dialog was opened; the error stops it
        // before anything is written.
        if (!tienePermiso('pag.flota.unidades'))
          throw new ErrorExplicado('Los servicios los anota quien administra la flota.')
        // A new record must take `id`: under another UUID the papers already added wouldn't be
        // found with it.
        const antes = servicio ?? servicios.nuevo({ unidad: unidad.idUuid, idUuid: id })
        // The earlier record comes first and the form's data over it, so fields that the form
        // doesn't have are kept. Odometer and cost are text in the form and are read back as
        // numbers: left without a number, the odometer becomes 0 and the cost stays undefined.
        return servicios.guardar(
          { ...antes, ...datos, odometroKm: leerDinero(odometroKm) ?? 0, costo: leerDinero(costo) },
          servicio,
        )
      },
      // Papers of a new service count as unsaved changes even if no field was touched, so closing
      // asks first. Those of an existing service stay with it and need no question.
      conMas: () => !servicio && papelesDe('flota_servicio', id).todos.length > 0,
      alFallar: 'No se registró el servicio',
    },
  )
}

interface PropsDialogo {
  unidad: Unidad
  servicio?: Servicio
  /**
   * Called without a service when the dialog is given up.
   */
  cerrar: (servicio?: Servicio) => void
}

/** How long parts and work are mostly guaranteed, in days. */
const GARANTIAS = [
  ['garantiaPieza', 'Garantía de pieza hasta', 365],
  ['garantiaServicio', 'Garantía de servicio hasta', 90],
] as const

const DialogoServicio = observer(({ unidad, servicio, cerrar }: PropsDialogo) => {
  // The initial function runs only once, so a new service keeps the same UUID through every
  // render, and the form and the papers share it.
  const [id] = useState(() => servicio?.idUuid ?? nuevoUuid())
  const f = useControlador('FormularioServicio', () => nuevoFormularioServicio(unidad, id, servicio))
  const papeles = useControlador('PapelesServicio', () => papelesDe('flota_servicio', id))
  // The guarantees count from this date, or from today while the field is empty: for 2025-01-01
  // they propose 2026-01-01 for the part and 2025-04-01 for the work. They are only proposals, and
  // both may stay empty.
  const { tipo, fecha = new Date() } = f.datos
  return (
    <DialogoFormulario
      de={f}
      titulo={servicio ? 'Editar bitácora' : 'Bitácora de mantenimiento'}
      icono="build_outlined"
      cerrar={async guardado => {
        // Nobody would find the papers of a service that isn't there.
        if (!guardado && !servicio) await papeles.vaciar()
        // Comes after the papers are emptied, so whoever waits for the dialog doesn't go on while
        // they are still there.
        cerrar(guardado)
      }}
    >
      <MarcoDeCampo de={f} campo="tipo">
        {campo => (
          <Desplegable {...campo} etiqueta="Tipo de servicio" opciones={opcionesDe(TIPOS_SERVICIO)} />
        )}
      </MarcoDeCampo>
      {tipo === 'OTRO' && (
        <Campo
          de={f}
          campo="titulo"
          etiqueta="Título / concepto"
          pista="Ej. Cambio de amortiguadores traseros"
          requerido
        />
      )}
      <MarcoDeCampo de={f} campo="fecha">
        {campo => <CampoFecha {...campo} etiqueta="Fecha de instalación" yaFue />}
      </MarcoDeCampo>
      <Campos
        de={f}
        nombres={['odometroKm', 'costo', 'mecanico', 'marcaPieza', 'proveedor', 'numeroSerie']}
      />
      {GARANTIAS.map(([garantia, etiqueta, dura]) => (
        <MarcoDeCampo key={garantia} de={f} campo={garantia}>
          {campo => (
            <CampoFecha
              {...campo}
              etiqueta={etiqueta}
              desde={fecha}
              propuesta={sumarDias(fecha, dura)}
              opcional
            />
          )}
        </MarcoDeCampo>
      ))}
      <Campos de={f} nombres={['notas']} />
      <MarcoCampo
        id={`papeles-${id}`}
        etiqueta="Documentos"
        ayuda="Fotos o PDF: comprobante de material, nota de servicio, etc."
      >
        <div id={`papeles-${id}`}>
          <TiraAdjuntos de={papeles} />
        </div>
      </MarcoCampo>
    </DialogoFormulario>
  )
})

/**
 * Settles when the dialog is closed, whether the service was saved or given up; only a saved one
 * is announced.
 */
export async function abrirServicio(unidad: Unidad, servicio?: Servicio): Promise<void> {
  const papeles = ({ idUuid }: Servicio) => papelesDe('flota_servicio', idUuid).todos.length
  // Counted before the dialog opens, because papers are added while it is open and the earlier
  // count couldn't be had afterwards.
  const habia = servicio ? papeles(servicio) : 0
  const guardado = await abrirDialogo<Servicio>(cerrar => (
    <DialogoServicio unidad={unidad} servicio={servicio} cerrar={cerrar} />
  ))
  if (!guardado) return
  // With 2 papers before and 3 after, the notice says 'con 1 documento'. If as many were removed
  // as added, or more, the result isn't above 0 and papers aren't mentioned.
  const nuevos = papeles(guardado) - habia
  // This is either the text or `false`, which is why the notices below use `||` to put their own
  // ending in its place.
  const conPapeles = nuevos > 0 && ` con ${contar(nuevos, ['documento', 'documentos'])}`
  avisarHecho(
    servicio
      ? `Bitácora actualizada${conPapeles || ''}`
      : `Servicio registrado${conPapeles || ' en bitácora'}`,
    unidad.nombre,
  )
}
