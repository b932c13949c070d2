/*
 * Shows the containers screen: a movement form in one column, the balance and the catalogue in the
 * other. All parts share one ControladorEnvases; inputs write to it, and the observers redraw from
 * what it holds. Creating and editing go through abrirEnvase, which waits for the dialog and
 * passes the result back to the controller. The function keys start the same actions as the
 * buttons.
 */
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef } from 'react'
import { CampoCliente } from '#features/customers/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { Interruptor } from '#ui/fields/Interruptor'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { formatearDinero } from '#ui/text/formato'
import { ControladorEnvases } from './ControladorEnvases'
import { DialogoEnvase } from './DialogoEnvase'
import { type Envase, TIPOS_MOVIMIENTO } from './envases'

/**
 * The values are the keys of TIPOS_MOVIMIENTO, the same ones that are stored with a movement.
 */
const tipos = opcionesDe(TIPOS_MOVIMIENTO)

/**
 * Only one side can be picked at a time. Each picker hands elegirParte just its own field, and the
 * switch above it does the same with conProveedor.
 */
const Parte = observer(({ c }: { c: ControladorEnvases }) =>
  c.conProveedor ? (
    <SelectorProveedor valor={c.proveedor} alCambiar={proveedor => c.elegirParte({ proveedor })} />
  ) : (
    <CampoCliente valor={c.cliente ?? ''} alCambiar={cliente => c.elegirParte({ cliente })} />
  ),
)

/**
 * Without a container the dialog begins an empty one. The promise lasts as long as the dialog is
 * open.
 */
async function abrirEnvase(c: ControladorEnvases, envase?: Envase) {
  const guardado = await abrirDialogo<Envase>(
    cerrar => <DialogoEnvase envase={envase} cerrar={cerrar} />,
    'envase',
  )
  // Closed without saving: the choice stays as it was, and no notice claims a success.
  if (!guardado) return
  c.elegirGuardado(guardado)
  avisarHecho('Envase guardado', 'Envases')
}

/**
 * The methods of the controller are handed over detached, as with c.elegir, so they must not rely
 * on being called on c. The sign of dinero tells the direction: 50 reads as money received, -50 as
 * 50 handed out, and 0 shows no box. Enter in the quantity moves the focus on within marco; Enter
 * in the note registers the movement.
 */
const Movimiento = observer(
  ({ c, marco }: { c: ControladorEnvases; marco: RefObject<HTMLElement | null> }) => (
    <Seccion titulo="Préstamo y devolución" icono="swap_horiz">
      <Interruptor
        etiqueta="Movimiento con proveedor (compra)"
        valor={c.conProveedor}
        alCambiar={conProveedor => c.elegirParte({ conProveedor })}
      />
      <Parte c={c} />
      <Desplegable
        etiqueta="Envase"
        pista="Elige un envase"
        valor={c.elegido?.idUuid ?? ''}
        opciones={c.envases.map(({ idUuid, nombre, deposito }) => ({
          valor: idUuid,
          etiqueta: nombre,
          detalle: `Depósito ${formatearDinero(deposito)}`,
        }))}
        alCambiar={c.elegir}
      />
      <Desplegable
        etiqueta="Tipo"
        valor={c.tipo}
        opciones={tipos}
        alCambiar={tipo => {
          c.tipo = tipo
        }}
      />
      <CampoTexto
        tipo="entero"
        etiqueta="Cantidad"
        valor={c.cantidad}
        alCambiar={texto => {
          // Kept as the text that was typed, so an empty field stays empty instead of turning into
          // 0.
          c.cantidad = texto
        }}
        alEnviar={() => void enfocarSiguiente(marco.current)}
      />
      <CampoTexto
        etiqueta="Nota"
        valor={c.nota}
        alCambiar={texto => {
          c.nota = texto
        }}
        alEnviar={c.registrarMovimiento}
      />
      {c.dinero !== 0 && (
        <CajaAviso>
          {c.dinero > 0
            ? `Recibe ${formatearDinero(c.dinero)} de depósito: entran a la caja.`
            : `Entrega ${formatearDinero(-c.dinero)} de depósito: salen de la caja.`}
        </CajaAviso>
      )}
      <Boton
        variante="relleno"
        icono="save_rounded"
        etiqueta="Registrar movimiento"
        alPresionar={c.registrarMovimiento}
      />
    </Seccion>
  ),
)

/**
 * The order of the checks matters, as each one rules out a wrong reading of the next. The fields
 * are taken from c while rendering, which is what makes the observer follow them.
 */
const Saldo = observer(({ c: { falla, saldos, parte, conProveedor } }: { c: ControladorEnvases }) => {
  // First of all, or a failed reading could look like one that is still under way, or like an old
  // balance.
  if (falla) return <CajaAviso tono="error">{falla}</CajaAviso>
  // Others may have some: whoever hasn't chosen yet would read that nobody has.
  if (!parte.id) return `Elige un ${conProveedor ? 'proveedor' : 'cliente'} para ver cuántos tiene`
  // Missing means not read yet; an empty list means read, and nothing found. Only the latter may
  // say that nothing is lent.
  if (!saldos) return 'Cargando…'
  if (!saldos.length) return 'Sin envases prestados'
  return saldos.map(({ idEnvase, nombre, cantidad }) => (
    <FilaLista key={idEnvase} icono="propane_tank_outlined" titulo={nombre} cifra={String(cantidad)} />
  ))
})

/**
 * Whether it is unfolded is kept in the controller, not here. A container without a tare puts
 * false among its data instead of a text, whereas a tare of 0 is still written out.
 */
const Catalogo = observer(({ c }: { c: ControladorEnvases }) => (
  <SeccionPlegable
    titulo="Catálogo"
    icono="category_outlined"
    expandida={c.catalogoAbierto}
    alAlternar={c.alternarCatalogo}
  >
    {c.envases.map(envase => {
      // The whole record is kept beside its parts, because editing and deleting need all of it.
      const { idUuid, nombre, deposito, stockPropio, taraKg } = envase
      return (
        <FilaLista
          key={idUuid}
          completa
          icono="propane_tank_outlined"
          titulo={nombre}
          datos={[
            `Depósito ${formatearDinero(deposito)}`,
            `stock ${stockPropio}`,
            taraKg !== undefined && `tara ${taraKg} kg`,
          ]}
          botonesFijos
          botones={[
            {
              icono: 'edit_outlined',
              etiqueta: `Editar ${nombre}`,
              alPresionar: () => abrirEnvase(c, envase),
            },
            {
              icono: 'delete_outline',
              etiqueta: `Eliminar ${nombre}`,
              alPresionar: () => c.eliminar(envase),
            },
          ]}
        />
      )
    })}
    <Boton variante="tonal" icono="add" etiqueta="Nuevo envase" alPresionar={() => abrirEnvase(c)} />
  </SeccionPlegable>
))

/** Containers: who has how many of them, and what they left for them. */
export default observer(function PantallaEnvases() {
  // The arguments may be missing altogether, and their types are not known here. ofrecerEnvases
  // fills them in when its banner opens this route.
  const { idClienteUi, idProveedorUi } = (useRuta().argumentos ?? {}) as Record<string, unknown>
  // Number turns a missing argument into NaN, and || makes undefined of that as well as of 0. So
  // 12 stays 12, and anything unusable means that nobody is chosen beforehand.
  const c = useControlador(
    'ControladorEnvases',
    () =>
      new ControladorEnvases({
        idCliente: Number(idClienteUi) || undefined,
        idProveedor: Number(idProveedorUi) || undefined,
      }),
  )
  // Read only when Enter is pressed in the quantity; until the page is mounted it holds null.
  const marco = useRef<HTMLDivElement>(null)
  useAtajos(
    10,
    [
      { tecla: 'F2', etiqueta: 'Registrar movimiento', accion: c.registrarMovimiento },
      { tecla: 'F4', etiqueta: 'Nuevo envase', accion: () => abrirEnvase(c) },
    ],
    { titulo: 'Envases' },
  )
  return (
    <PaginaColumnas
      marco={marco}
      titulo="Envases"
      icono="propane_tank_outlined"
      introduccion="Saldo y movimientos de envases que el cliente se lleva y regresa."
      columna1={<Movimiento c={c} marco={marco} />}
      columna2={
        <>
          <Seccion titulo="Saldo" icono="inventory_outlined">
            <Saldo c={c} />
          </Seccion>
          <Catalogo c={c} />
        </>
      }
    />
  )
})
