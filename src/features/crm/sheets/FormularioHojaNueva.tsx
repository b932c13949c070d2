/*
 * Shows the form for a new sheet in a modal and, once it is created, opens its page. As soon as a
 * customer is chosen, the second column lists his earlier sheets, narrowed to the chosen place.
 */
import { observer } from 'mobx-react-lite'
import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import type { Hoja } from '../ListaHojas'
import { DatosHoja } from '../sheet/DatosHoja'
import { EdicionHoja } from '../sheet/EdicionHoja'
import { HojasAnteriores } from './HojasAnteriores'

interface Props {
  nueva?: Partial<Hoja>
  /** From the file of a customer: it is for him. */
  conCliente?: true
  /**
   * Called with the new sheet, or with nothing when none was made.
   */
  cerrar: (hoja?: Hoja) => void
}

const FormularioHojaNueva = observer(({ nueva, conCliente, cerrar }: Props) => {
  const { f } = useControlador('FormularioHojaNueva', () => new EdicionHoja(undefined, nueva))
  return (
    <PaginaFormulario
      de={f}
      titulo="Nueva hoja de trabajo"
      icono="assignment_outlined"
      etiqueta="Crear hoja"
      cerrar={cerrar}
      columna1={<DatosHoja f={f} nueva conCliente={conCliente} />}
      columna2={f.datos.cliente && <HojasAnteriores cliente={f.datos.cliente} lugar={f.datos.lugar} />}
    />
  )
})

/** Makes a sheet, and opens it; it ends once somebody comes back from there. */
export async function crearHoja(
  opciones: Pick<Props, 'nueva' | 'conCliente'> = {},
): Promise<Hoja | undefined> {
  // Settles with whatever `cerrar` was given. Without a sheet no page is opened, and the caller
  // gets undefined.
  const hoja = await abrirEmergente<Hoja>(cerrar => <FormularioHojaNueva {...opciones} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-hoja',
  })
  // Awaited so that callers such as the list page go on after the visit to the sheet, not before
  // it.
  if (hoja) await abrirRegistro('/crm-servicio-detalle', hoja)
  return hoja
}
