/*
 * Shows the dialog in which a customer's branch is added, changed or taken away. The form is made
 * from the customer and the branch, if there is one; choosing a place on the map can also fill in
 * the address. Saving closes with the branch, removing closes with nothing.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, confirmar } from '#ui/dialogs/dialogos'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { CampoLugar } from '#ui/maps/CampoLugar'
import { direccionDelMapa, type Lugar } from '#ui/maps/lugar'
import { obtenerListaSucursalesCliente, type SucursalCliente } from '../ListaSucursalesCliente'
import { nuevoFormularioSucursal } from './nuevoFormularioSucursal'

interface PropsDialogo {
  cliente: Pick<Cliente, 'idUuid'>
  /**
   * Without one the dialog adds, and offers no removal.
   */
  sucursal?: SucursalCliente
  /** With the one that was saved. */
  cerrar: (guardada?: SucursalCliente) => void
}

const DialogoSucursal = observer(({ cliente, sucursal, cerrar }: PropsDialogo) => {
  const sucursales = obtenerListaSucursalesCliente()
  const de = useControlador('FormularioSucursal', () => nuevoFormularioSucursal(cliente, sucursal))
  // The last address that the map filled in, which tells it from one written by hand. A ref, as
  // nothing drawn depends on it.
  const delMapa = useRef('')
  /** With the address under which it was found, unless somebody has written another one. */
  const ubicar = (lugar: Lugar | undefined) => {
    const { direccionTexto } = de.datos
    const hallada = direccionDelMapa(lugar)
    // An address that is blank or still the map's own follows the new place. Once somebody has
    // edited it, it no longer equals the ref and stays, while the place itself changes all the
    // same.
    if (hallada && (!direccionTexto.trim() || direccionTexto === delMapa.current)) {
      de.cambiar('direccionTexto', hallada)
      delMapa.current = hallada
    }
    de.cambiar('lugar', lugar)
  }
  // Only offered for an existing branch, which is why `sucursal` can be asserted here.
  const quitar = async () => {
    const seguro = await confirmar(
      'Quitar sucursal',
      `¿Quitar ${sucursal!.nombreSucursal || 'este lugar'}? Ya no se podrá elegir; lo que lo nombra lo conserva.`,
      { confirmar: 'Quitar', destructiva: true },
    )
    if (!seguro) return
    // Saved with a mark instead of being erased, so that whatever names the branch keeps it. The
    // unmarked one goes along as the previous state.
    await sucursales.guardar({ ...sucursal!, eliminado: 'S' }, sucursal)
    cerrar()
  }
  return (
    <DialogoFormulario
      de={de}
      titulo={sucursal ? 'Editar sucursal' : 'Agregar sucursal'}
      icono="place_outlined"
      cerrar={cerrar}
      otras={sucursal && [{ etiqueta: 'Quitar', destructiva: true, alPresionar: quitar }]}
    >
      <Campos de={de} nombres={['nombreSucursal', 'direccionTexto']} />
      <MarcoDeCampo de={de} campo="lugar">
        {campo => (
          <CampoLugar
            {...campo}
            alCambiar={ubicar}
            etiqueta="Ubicación de la sucursal"
            ayuda="Opcional. Marca el sitio para identificarlo después."
          />
        )}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
})

/** Adds a place of a customer, or changes one; answers what was saved. */
export const abrirSucursalCliente = (
  cliente: Pick<Cliente, 'idUuid'>,
  sucursal?: SucursalCliente,
): Promise<SucursalCliente | undefined> =>
  abrirDialogo<SucursalCliente>(cerrar => (
    <DialogoSucursal cliente={cliente} sucursal={sucursal} cerrar={cerrar} />
  ))
