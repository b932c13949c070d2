/*
 * Takes down a fault on a day sheet and then says whether an administrator hears of it.
 * `reportarFallo` opens the dialog and waits for it to close; the form inside stores the fault
 * against the sheet. Only when a fault comes back is there a notice, and its wording is chosen at
 * that moment.
 */
import { esperaInternet } from '#data/sync/operaciones'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import {
  administraFlota,
  type Fallo,
  type HojaDia,
  obtenerListaFallos,
  SEVERIDADES,
  type Severidad,
} from '../ListaHojasDia'

/**
 * `cerrar` may be called without a fault, which is how a dialog that was given up ends.
 */
function DialogoFallo({ hoja, cerrar }: { hoja: HojaDia; cerrar: (fallo?: Fallo) => void }) {
  // The severity starts at MEDIA, so the title is the one thing that must be filled in. The cast
  // keeps the field's type to the known severities; otherwise it would widen to any string.
  const f = useControlador(
    'FormularioFallo',
    () =>
      new Formulario(
        { titulo: '', descripcion: '', severidad: 'MEDIA' as Severidad },
        {
          campos: {
            titulo: {
              etiqueta: 'Título del fallo',
              obligatorio: 'Escribe un título para el fallo',
              autoFocus: true,
            },
            descripcion: { etiqueta: 'Descripción', lineas: 2 },
          },
          guardar: datos => obtenerListaFallos().reportar(hoja, datos),
          alFallar: 'No se registró el fallo',
        },
      ),
  )
  // Severity is a choice from a list, so it gets its own frame instead of standing among the text
  // fields.
  return (
    <DialogoFormulario de={f} titulo="Agregar fallo" icono="report_problem_outlined" cerrar={cerrar}>
      <Campos de={f} nombres={['titulo', 'descripcion']} />
      <MarcoDeCampo de={f} campo="severidad">
        {campo => <Desplegable {...campo} etiqueta="Severidad" opciones={opcionesDe(SEVERIDADES)} />}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
}

/** Whether somebody else hears of it, and when. */
function textoRegistrado(): string {
  // An administrator needs no message to himself, and without a session token there is nobody to
  // send one to: both get the short text. For the others it depends on whether the connection is
  // being waited for.
  if (administraFlota() || !buscar('EstadoSesion').token) return 'Fallo registrado'
  return esperaInternet()
    ? 'Fallo registrado. Se notificará al administrador al volver internet.'
    : 'Fallo registrado. Se notificó al administrador.'
}

export async function reportarFallo(hoja: HojaDia): Promise<void> {
  const fallo = await abrirDialogo<Fallo>(cerrar => <DialogoFallo hoja={hoja} cerrar={cerrar} />)
  if (fallo) avisarHecho(textoRegistrado())
}
