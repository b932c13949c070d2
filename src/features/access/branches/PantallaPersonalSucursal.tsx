/*
 * Lists the managers and cashiers of a business, each in a folding section with one box per
 * branch. All data come from a `PersonalSucursales` controller, which the observers below follow.
 * A ticked box goes to its `asignar`, which tells the cloud and reads everything again, and the
 * boxes are redrawn from that answer. Where there is nothing to list, a card says why and, where
 * possible, offers a way on.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Casilla } from '#ui/fields/Casilla'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { contar } from '#ui/lists/NombreRegistros'
import { type PropsEstadoVacio, TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { caminoACuenta } from '#ui/pages/caminoACuenta'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { type EmpleadoSucursales, PersonalSucursales } from './PersonalSucursales'

type Props = { personal: PersonalSucursales }

/**
 * Only whether the section is open is kept here. The boxes hold no state of their own: after a
 * failed change they still show what was last read.
 */
const Empleado = observer(({ personal, empleado }: Props & { empleado: EmpleadoSucursales }) => {
  const [abierto, setAbierto] = useState(false)
  // Filtered from the known branches, so an id that isn't among them doesn't count: of three ids
  // with one unknown, the summary says two. A single one is shown by name.
  const suyas = personal.sucursales.filter(({ id }) => empleado.sucursales.has(id))
  return (
    <SeccionPlegable
      titulo={empleado.nombre}
      subtitulo={`Rol negocio: ${empleado.rol}`}
      icono="badge_outlined"
      expandida={abierto}
      alAlternar={() => setAbierto(!abierto)}
      resumen={suyas.length === 1 ? suyas[0]!.nombre : contar(suyas.length, ['sucursal', 'sucursales'])}
    >
      {personal.sucursales.map(sucursal => (
        <Casilla
          key={sucursal.id}
          etiqueta={sucursal.nombre}
          valor={empleado.sucursales.has(sucursal.id)}
          alCambiar={sirve => personal.asignar(empleado, sucursal, sirve)}
        />
      ))}
    </SeccionPlegable>
  )
})

/**
 * Without access to that route it gives nothing, and the card comes without a button.
 */
const irA = (ruta: string, textoBoton: string) =>
  seLeOfrece(ruta) ? { textoBoton, alPulsar: () => abrirRuta(ruta) } : undefined

/**
 * The order of these checks matters: each one takes for granted that those before it didn't apply.
 */
const Lista = observer(({ personal }: Props) => {
  const { conCuenta, empleados, sucursales, cargando, falla, cargar } = personal
  const vacio = (
    titulo: string,
    mensaje: string,
    boton?: Pick<PropsEstadoVacio, 'textoBoton' | 'alPulsar'>,
  ) => <TarjetaEstadoVacio icono="badge_outlined" titulo={titulo} mensaje={mensaje} {...boton} />
  // Comes first because without an account the controller doesn't load by itself, and its other
  // fields say nothing yet.
  if (!conCuenta)
    return vacio(
      'Hace falta una cuenta',
      'Entra con la cuenta de tu negocio: la nube guarda quién atiende dónde.',
      caminoACuenta(),
    )
  // A failed refresh also hides a list read earlier, until loading is tried again.
  if (falla) return vacio('No se pudo cargar', falla, { textoBoton: 'Actualizar', alPulsar: cargar })
  // Only the first load shows the skeleton. Later ones, as after each change of a box, leave the
  // list in place, so open sections stay open.
  if (cargando && !empleados.length) return <ListaEsqueleto />
  if (!empleados.length)
    return vacio(
      'No hay encargados/cajeros en el negocio',
      'Invítalos en la administración de usuarios.',
      irA('/administracion-usuarios', 'Administrar usuarios'),
    )
  if (!sucursales.length)
    return vacio(
      'Tu negocio tiene una sola sucursal',
      'Todos trabajan en ella.',
      irA('/sucursales', 'Administrar sucursales'),
    )
  // An id may be read as empty; the position then serves as key.
  return empleados.map((empleado, lugar) => (
    <Empleado key={empleado.id || lugar} personal={personal} empleado={empleado} />
  ))
})

/** Who serves where. */
export default observer(function PantallaPersonalSucursal() {
  const personal = useControlador('PersonalSucursales', () => new PersonalSucursales())
  return (
    <PaginaColumnas
      titulo="Personal por sucursal"
      icono="badge_outlined"
      introduccion={personal.conCuenta && 'Asigna qué sucursales atiende cada encargado o cajero.'}
      acciones={
        personal.conCuenta
          ? [
              {
                icono: 'refresh',
                etiqueta: 'Actualizar',
                habilitado: !personal.cargando,
                alPresionar: personal.cargar,
              },
            ]
          : []
      }
      columna1={<Lista personal={personal} />}
    />
  )
})
