/*
 * Shows the branches of the business in a searchable list, where they can be added, renamed,
 * opened, closed and deleted, and where this till is told which one it works in. The rules
 * themselves are in cambiarSucursales. Each change to a branch goes as a promise to intentar,
 * which turns an ErrorSucursal into a notice and lets other errors through. Actions that ask
 * something first run their check before the question, and the change checks again when it is
 * carried out, since things may have moved while the dialog stood open.
 */
import { observer } from 'mobx-react-lite'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import type { Sucursal } from '#data/settings/ListaSucursales'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import {
  activarSucursal,
  crearSucursal,
  ErrorSucursal,
  eliminarSucursal,
  exigirDueno,
  exigirOtraActiva,
  exigirQuePuedeIrse,
  fallaNombre,
  MOTIVOS,
  renombrarSucursal,
  tieneMercancia,
} from './cambiarSucursales'

const TITULO = 'Sucursales'
const QUE_SE_HACE = 'Administra tus puntos de venta y elige cuál es la sucursal operativa en este equipo.'

/**
 * With an origin the transfer page receives it in its query. Without one the query stays empty and
 * that page settles by itself where the goods leave from.
 */
const traspasarDe = (origen?: string) =>
  abrirRuta('/almacen/traspasos', { consulta: origen ? { origen } : {} })

/** Done, or read why not, and what would help. Answers whether it was. */
async function intentar(cambio: Promise<unknown>, hecho = '', sucursal?: Sucursal): Promise<boolean> {
  try {
    await cambio
    // The mere checks pass no hecho, so they succeed silently.
    if (hecho) avisarHecho(hecho, TITULO)
    return true
  } catch (error) {
    // Only refusals worded for the user stop here; anything else still rejects.
    if (!(error instanceof ErrorSucursal)) throw error
    // Goods in the way can be moved, so this refusal alone gets a button to the transfers, and
    // only where that page is offered. The match is by text: the error has to carry the MOTIVOS
    // message unchanged.
    const conSalida = error.message === MOTIVOS.con_existencia && seLeOfrece('/almacen/traspasos')
    mostrarAviso(TITULO, error.message, {
      accion: conSalida
        ? { etiqueta: 'Traspasar', alPresionar: () => traspasarDe(sucursal?.idUuid) }
        : undefined,
    })
    return false
  }
}

/** Nobody types a name, or answers a question, for what is the owner's to do. */
const sePuede = () => intentar(Promise.resolve().then(exigirDueno))

/**
 * Only a preference of the app changes, not the branch, so this doesn't ask for the owner as the
 * other actions do.
 */
const operarEn = async ({ idUuid, nombre }: Sucursal) => {
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: idUuid })
  avisarHecho(`Operativa: ${nombre}`, TITULO)
}

const preguntarNombre = (titulo: string, guardar: string, de?: Sucursal) =>
  ingresarTexto({
    titulo,
    guardar,
    etiqueta: 'Nombre',
    inicial: de?.nombre,
    maximo: 60,
    // Passing de leaves the branch itself out of the search for duplicates, so «Norte» may become
    // «NORTE». For a new branch every existing name counts.
    validar: nombre => fallaNombre(nombre, de),
  })

async function nueva() {
  if (!(await sePuede())) return
  const nombre = await preguntarNombre('Nueva sucursal', 'Crear')
  if (!nombre?.trim()) return
  // One promise serves twice: intentar waits for it and reports, then the same one is returned, so
  // the caller gets the new branch without a second creation. Cancelled or refused gives
  // undefined.
  const creada = crearSucursal(nombre)
  return (await intentar(creada, 'Sucursal creada')) ? creada : undefined
}

async function renombrar(sucursal: Sucursal) {
  if (!(await sePuede())) return
  const nombre = await preguntarNombre('Renombrar sucursal', 'Guardar', sucursal)
  // A name that is the same after trimming isn't saved: «Norte » leaves «Norte» untouched.
  if (nombre?.trim() && nombre.trim() !== sucursal.nombre)
    await intentar(renombrarSucursal(sucursal, nombre), 'Nombre actualizado')
}

/** Tills that stand there move to another one at once. */
async function desactivar(sucursal: Sucursal) {
  // exigirOtraActiva checks for the owner as well, so sePuede isn't called here.
  if (!(await intentar(exigirOtraActiva(sucursal)))) return
  // Goods don't keep a branch from being closed, as they keep it from being deleted. The question
  // only adds that they stay behind.
  const queda = (await tieneMercancia(sucursal))
    ? ' Su mercancía se queda ahí: para venderla, traspásala.'
    : ''
  const si = await confirmar(
    'Desactivar sucursal',
    `Las cajas que están en «${sucursal.nombre}» pasan a otra sucursal.${queda}`,
    { confirmar: 'Desactivar' },
  )
  if (si) await intentar(activarSucursal(sucursal, false), 'Sucursal desactivada')
}

/**
 * The first intentar gets the branch too, so that a refusal because of its goods can open the
 * transfers with it as the origin.
 */
async function eliminar(sucursal: Sucursal) {
  // Nobody is asked for what can't be done.
  if (!(await intentar(exigirQuePuedeIrse(sucursal), '', sucursal))) return
  const si = await confirmar(
    'Eliminar sucursal',
    `¿Eliminar «${sucursal.nombre}»?\n\nNo se borra el historial de ventas.`,
    { confirmar: 'Eliminar', destructiva: true },
  )
  if (si) await intentar(eliminarSucursal(sucursal), 'Sucursal eliminada')
}

/**
 * A closed branch has no entry for operating there: activa && leaves false in its place in the
 * list.
 */
const acciones = (sucursal: Sucursal) => {
  const { activa, idUuid } = sucursal
  const esta = buscar('ListaSucursales').aqui.idUuid === idUuid
  return [
    activa && {
      icono: 'where_to_vote_outlined',
      etiqueta: esta ? 'Ya es operativa' : 'Usar aquí',
      alPresionar: () => operarEn(sucursal),
    },
    { icono: 'edit_outlined', etiqueta: 'Renombrar', alPresionar: () => renombrar(sucursal) },
    {
      icono: activa ? 'visibility_off_outlined' : 'visibility_outlined',
      etiqueta: activa ? 'Desactivar' : 'Activar',
      // Opening a branch moves no till, so it happens without a question; closing goes through the
      // check and the confirmation in desactivar.
      alPresionar: () =>
        activa ? desactivar(sucursal) : intentar(activarSucursal(sucursal, true), 'Sucursal activada'),
    },
    {
      icono: 'delete_outline',
      etiqueta: 'Eliminar',
      separadorAntes: true,
      alPresionar: () => eliminar(sucursal),
    },
  ]
}

const Fila = observer(({ sucursal }: { sucursal: Sucursal }) => {
  const { activa, nombre, idUuid } = sucursal
  // For the icon, being the operative branch outweighs being active or not; estado and tono still
  // follow activa alone.
  const esta = buscar('ListaSucursales').aqui.idUuid === idUuid
  return (
    <FilaLista
      icono={esta ? 'where_to_vote_outlined' : activa ? 'storefront_outlined' : 'visibility_off_outlined'}
      titulo={nombre}
      datos={[esta && 'Operativa en este equipo']}
      estado={activa ? 'Activa' : 'Inactiva'}
      tono={activa ? 'exito' : 'normal'}
      menu={acciones(sucursal)}
    />
  )
})

const nuevaLista = () =>
  new ListaFiltrada<Sucursal>({
    // The registry is read at each call, and cargada and falla travel with the rows, so the page
    // can tell an empty list from one that hasn't loaded or has failed.
    fuente: () => {
      const { sucursales, cargada, falla } = buscar('ListaSucursales')
      return { todos: sucursales, cargada, falla }
    },
    texto: ({ nombre }) => [nombre],
  })

/** The shops of the business, and in which of them this till stands. */
export default observer(function PantallaSucursales() {
  const lista = useControlador('ListaPantallaSucursales', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo={TITULO}
      icono="storefront_outlined"
      registros={['sucursal', 'sucursales']}
      pista="Buscar sucursal"
      bajoBuscador={<small>{QUE_SE_HACE}</small>}
      nombre={({ nombre }) => nombre}
      dibujar={sucursal => <Fila sucursal={sucursal} />}
      alAbrir={renombrar}
      alta={{ icono: 'add', etiqueta: 'Nueva sucursal', alPresionar: nueva }}
      acciones={[
        accionActualizar(TITULO),
        seLeOfrece('/almacen/traspasos') &&
          lista.todos.length > 1 && {
            icono: 'swap_horiz',
            etiqueta: 'Traspasar mercancía',
            // Started from the page and not from a row, so there is no branch to propose as the
            // origin.
            alPresionar: () => traspasarDe(),
          },
        esCuentaDelDueno() && {
          icono: 'store_outlined',
          etiqueta: '¿Cerrar el negocio completo? Ir a Mi cuenta',
          alPresionar: () => abrirRuta('/perfil'),
        },
      ]}
      vacio={{ mensaje: QUE_SE_HACE }}
    />
  )
})
