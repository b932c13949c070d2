import { buscar } from '#registry'

/** Whose a paper is: as he was called then; older ones only know his record. */
export const proveedorDe = ({
  idProveedor,
  nombreProveedor,
}: {
  idProveedor: string
  nombreProveedor: string
}): string => nombreProveedor || buscar('ListaProveedores').porUuid(idProveedor)?.nombre || ''
