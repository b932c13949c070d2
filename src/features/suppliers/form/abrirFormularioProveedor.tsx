import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { Proveedor } from '../Proveedor'
import type { DatosProveedor } from './nuevoFormularioProveedor'

const Modal = vistaPerezosa(async () => (await import('./ModalProveedor')).ModalProveedor)

/** Adds a supplier without leaving what one is at; the answer is the new one. */
export const abrirFormularioProveedor = (inicial?: Partial<DatosProveedor>): Promise<Proveedor | undefined> =>
  abrirEmergente<Proveedor>(cerrar => <Modal inicial={inicial} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-proveedor',
  })
