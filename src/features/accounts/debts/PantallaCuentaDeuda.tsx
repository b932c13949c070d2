import { observer } from 'mobx-react-lite'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import type { MovimientoLibro } from '#data/ledger/leerLibro'
import { accionesReporte } from '#features/documents/puertas'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { CuentaMovimientos } from '../CuentaMovimientos'
import { anularMovimientoDeuda, cargarDeuda, pedirPermisoDeuda } from '../moverDeuda'
import { CapturaRenglon } from '../tape/CapturaRenglon'
import { abrirPagoDeuda } from './dialogosDeuda'
import { obtenerAcreedores, type Titular, titularPorUuid } from './ListaAcreedores'
import { nombreMovimiento, seAnula } from './movimientosDeuda'

const TITULO = { titulo: 'Cuenta por pagar', icono: 'account_balance_wallet_outlined' }

const Captura = ({ titular }: { titular: Titular }) => (
  <Seccion titulo="Anotar deuda" icono="edit_note_outlined">
    <CapturaRenglon
      etiqueta="Monto y concepto"
      pista="500 préstamo · -200 corrección"
      ayuda="Los pagos se registran con «Abonar»"
      boton="Anotar"
      variante="tonal"
      anotar={async ({ monto, concepto }, uuid) => {
        const permiso = await pedirPermisoDeuda(titular.nombre, titular.deuda, titular.deuda + monto)
        if (permiso) await cargarDeuda(titular, { monto, nota: concepto, uuid }, permiso)
        return permiso !== undefined
      }}
    />
  </Seccion>
)

async function anular(titular: Titular, movimiento: MovimientoLibro): Promise<void> {
  const importe = formatearDinero(Math.abs(movimiento.cantidad))
  const acepta = await confirmar(
    'Anular movimiento',
    `${nombreMovimiento(movimiento)} de ${importe} dejará de contar.`,
    { confirmar: 'Anular', destructiva: true },
  )
  if (!acepta) return
  const permiso = await pedirPermisoDeuda(titular.nombre, titular.deuda, titular.deuda - movimiento.cantidad)
  if (!permiso) return
  await anularMovimientoDeuda(titular, { id: movimiento.id, monto: Math.abs(movimiento.cantidad) }, permiso)
  mostrarAviso('Deudas', `Movimiento anulado: ${importe}`)
}

const Movimiento = ({ titular, movimiento }: { titular: Titular; movimiento: MovimientoLibro }) => (
  <FilaLista
    completa
    titulo={movimiento.nota || nombreMovimiento(movimiento)}
    datos={[
      movimiento.nota && nombreMovimiento(movimiento),
      formatearFechaHora(movimiento.fecha),
      movimiento.usuario,
    ]}
    cifra={formatearDinero(movimiento.cantidad)}
    estado={movimiento.anulado ? 'Anulado' : `Saldo ${formatearDinero(movimiento.saldo)}`}
    anulada={movimiento.anulado}
    tono={movimiento.cantidad < 0 ? 'exito' : 'normal'}
    final={
      seAnula(movimiento) && (
        <MenuMasOpciones
          etiqueta={`Más de ${nombreMovimiento(movimiento)}`}
          opciones={[
            {
              icono: 'delete_outline',
              etiqueta: 'Anular',
              alPresionar: () => anular(titular, movimiento),
            },
          ]}
        />
      )
    }
  />
)

const Cuenta = observer(({ titular }: { titular: Titular }) => {
  const { movimientos = [] } = useControlador(
    'CuentaMovimientos',
    () => new CuentaMovimientos('proveedor', titular.idUuid),
  )
  const { nombre, telefono, deuda, esProveedor } = titular
  const abonar = async () => {
    if (await abrirPagoDeuda(titular)) avisarHecho('Abono registrado')
  }
  return (
    <PaginaColumnas
      {...TITULO}
      titulo={nombre}
      acciones={[
        {
          icono: 'payments_outlined',
          etiqueta: 'Abonar',
          estilo: 'principal',
          habilitado: deuda > 0.009,
          alPresionar: abonar,
        },
        ...accionesReporte(() =>
          reporteDeLista(movimientos.toReversed(), {
            titulo: `Estado de cuenta de ${nombre}`,
            nombreArchivo: 'cuenta_por_pagar',
            columnas: [
              { clave: 'fecha', etiqueta: 'Fecha', formato: 'fecha' },
              { clave: 'tipo', etiqueta: 'Movimiento', ancho: 1.4, valor: nombreMovimiento },
              { clave: 'nota', etiqueta: 'Concepto', ancho: 3 },
              { clave: 'cantidad', etiqueta: 'Importe', formato: 'moneda' },
              { clave: 'saldo', etiqueta: 'Saldo', formato: 'moneda' },
            ],
          }),
        ),
      ]}
      columna1={
        <>
          <Seccion
            titulo={deuda < -0.009 ? 'Te debe' : 'Le debes'}
            icono={esProveedor ? 'local_shipping_outlined' : 'person_outline'}
            subtitulo={[esProveedor ? 'Proveedor' : 'Otro', telefono].filter(Boolean).join(' · ')}
          >
            <strong style={{ fontSize: 30 }}>{formatearDinero(Math.abs(deuda))}</strong>
          </Seccion>
          <Captura titular={titular} />
        </>
      }
      columna2={
        <Seccion titulo="Movimientos" icono="history">
          {movimientos.length === 0 && <span>Aún no hay movimientos</span>}
          <div>
            {movimientos.map(uno => (
              <Movimiento key={uno.id} titular={titular} movimiento={uno} />
            ))}
          </div>
        </Seccion>
      }
    />
  )
})

/** What the shop owes one supplier or lender, and how it came to that. */
export default observer(function PantallaCuentaDeuda() {
  const { id = '' } = useRuta().consulta
  const titular = titularPorUuid(id)
  const leidas = buscar('ListaProveedores').cargada && obtenerAcreedores().cargada
  if (titular) return <Cuenta key={titular.idUuid} titular={titular} />
  return (
    <PaginaSinRegistro
      {...TITULO}
      estado={!id ? undefined : leidas ? 'perdido' : 'cargando'}
      rutaAlterna="/deudas"
    />
  )
})
