import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { type Fallo, type HojaDia, obtenerListaFallos, SEVERIDADES, type Severidad } from '../ListaHojasDia'

function DialogoFallo({ hoja, cerrar }: { hoja: HojaDia; cerrar: (fallo?: Fallo) => void }) {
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
  return (
    <DialogoFormulario de={f} titulo="Agregar fallo" icono="report_problem_outlined" cerrar={cerrar}>
      <Campos de={f} nombres={['titulo', 'descripcion']} />
      <MarcoDeCampo de={f} campo="severidad">
        {campo => <Desplegable {...campo} etiqueta="Severidad" opciones={opcionesDe(SEVERIDADES)} />}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
}

export async function reportarFallo(hoja: HojaDia): Promise<void> {
  const fallo = await abrirDialogo<Fallo>(cerrar => <DialogoFallo hoja={hoja} cerrar={cerrar} />)
  if (fallo) avisarHecho('Fallo registrado')
}
