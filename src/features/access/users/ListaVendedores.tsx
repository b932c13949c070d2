/*
 * Draws a row for each seller of this device, with buttons for his authorizations and his PIN and
 * a switch for his access. It keeps no state of its own: rows are read from the `vendedores` it is
 * given, and each control hands that same object on to a dialog or calls it directly. As an
 * observer it draws again when observable data it has read changes.
 */
import { observer } from 'mobx-react-lite'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Interruptor } from '#ui/fields/Interruptor'
import { FilaLista } from '#ui/lists/FilaLista'
import { abrirAutorizaciones, abrirPinVendedor } from './dialogosVendedor'
import type { Vendedores } from './vendedores'

/** The sellers of this device, each with what his owner can change. */
export const ListaVendedores = observer(({ vendedores }: { vendedores: Vendedores }) => {
  // The failure is looked at before the length, so that a list that couldn't be read isn't told as
  // one without sellers.
  if (vendedores.falla) return <div>{vendedores.falla}</div>
  if (!vendedores.lista.length) return <div>Todavía no hay vendedores.</div>
  // Whoever has no access stays in the list, marked "sin acceso", so that the same switch can let
  // him in again.
  return vendedores.lista.map(vendedor => (
    <FilaLista
      key={vendedor.id}
      icono="badge_outlined"
      titulo={vendedor.usuario}
      datos={[vendedor.activo ? 'Vendedor' : 'Vendedor (sin acceso)']}
      final={
        <>
          <BotonIcono
            icono="verified_user_outlined"
            etiqueta={`Autorizaciones de ${vendedor.usuario}`}
            alPresionar={() => abrirAutorizaciones(vendedores, vendedor)}
          />
          <BotonIcono
            icono="password"
            etiqueta={`Cambiar PIN de ${vendedor.usuario}`}
            alPresionar={() => abrirPinVendedor(vendedores, vendedor)}
          />
          <Interruptor
            solo
            etiqueta={`${vendedor.usuario} puede entrar`}
            valor={vendedor.activo}
            alCambiar={activo => vendedores.activar(vendedor, activo)}
          />
        </>
      }
    />
  ))
})
