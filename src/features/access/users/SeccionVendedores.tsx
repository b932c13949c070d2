/*
 * Shows the sellers of this device in a section of its own, for reading or for managing.
 * `administraVendedores` is asked while drawing and governs three things together: the subtitle,
 * the controls in each row and the button that adds a seller. Names and states are drawn without
 * it. The changes themselves go through the `vendedores` that is passed down, either by a dialog
 * or by a direct call.
 */
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Interruptor } from '#ui/fields/Interruptor'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { abrirAutorizaciones, abrirNuevoVendedor, abrirPinVendedor } from './dialogosVendedor'
import { administraVendedores, type Vendedores } from './vendedores'

type Props = { vendedores: Vendedores }

/**
 * Kept apart from the section as an observer of its own, so a change in the sellers can redraw the
 * rows without the frame around them.
 */
const Lista = observer(({ vendedores }: Props) => {
  // A failure takes the place of all rows, also of those that were loaded before.
  if (vendedores.falla) return <div>{vendedores.falla}</div>
  // Reached only without a failure, so an empty list really means that there is nobody yet.
  if (!vendedores.lista.length) return <div>Todavía no hay vendedores.</div>
  // The id is the key, so a row stays the same one when the order or a name changes. Where
  // `administraVendedores` says false, that is what `final` gets, and the row keeps only its name
  // and state.
  return vendedores.lista.map(vendedor => (
    <FilaLista
      key={vendedor.id}
      icono="badge_outlined"
      titulo={vendedor.usuario}
      datos={[vendedor.activo ? 'Vendedor' : 'Vendedor (sin acceso)']}
      final={
        administraVendedores() && (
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
        )
      }
    />
  ))
})

/** The sellers of this device, each with what his owner can change. */
export const SeccionVendedores = observer(({ vendedores }: Props) => (
  <Seccion
    titulo="Usuarios de este equipo"
    icono="badge_outlined"
    subtitulo={
      administraVendedores()
        ? 'Crea vendedores que entran con su usuario y PIN, sin internet. Sus pantallas y su venta en curso son solo suyas.'
        : undefined
    }
  >
    <Lista vendedores={vendedores} />
    {administraVendedores() && (
      <Boton
        variante="tonal"
        icono="person_add_alt"
        etiqueta="Agregar vendedor"
        alPresionar={() => abrirNuevoVendedor(vendedores)}
      />
    )}
  </Seccion>
))
