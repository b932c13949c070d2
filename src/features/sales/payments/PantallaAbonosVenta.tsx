import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { pedirPermiso } from '#features/access/pedirPermiso'
import { entregarComprobanteAbono } from '#features/documents/puertas'
import { importeMovimiento, nombreMovimiento } from '#features/documents/textos'
import { useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Boton } from '#ui/campos/Boton'
import { Campo } from '#ui/campos/Campo'
import { Formulario } from '#ui/campos/Formulario'
import { SelectorSegmentos } from '#ui/campos/SelectorSegmentos'
import { useFormulario } from '#ui/campos/useFormulario'
import { avisoError, mostrarAviso } from '#ui/dialogos/avisos'
import { elegirOpcion, ingresarTexto } from '#ui/dialogos/dialogos'
import { MenuMasOpciones } from '#ui/dialogos/MenuMasOpciones'
import { FilaLista } from '#ui/listas/FilaLista'
import { contar } from '#ui/listas/NombreRegistros'
import { PaginaColumnas } from '#ui/paginas/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { Seccion } from '#ui/paginas/Seccion'
import { useRegistro } from '#ui/paginas/useRegistro'
import { formatearDinero, formatearFechaHora, leerDinero } from '#ui/textos/formato'
import { type AbonoVenta, estaAnulado, METODO_SALDO_FAVOR, textoMetodoPago } from '../AbonoVenta'
import { ajustarSaldo } from '../changes/ajustarSaldo'
import { anularAbono, complementoTimbrado } from '../changes/anularAbono'
import type { ResumenVenta } from '../DocumentoVenta'
import { mostrarDetalleDocumento } from '../puertas'
import { registrarAbono } from '../registrarAbono'
import { ListaPorCobrar } from './ListaPorCobrar'

const METODOS = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
]

/** What the shop keeps for whoever owes this sale. */
const aFavorDe = ({ idCliente = 0 }: ResumenVenta): number =>
  buscar('ListaClientes').porNumero(idCliente)?.saldoFavor ?? 0

const TITULO = { titulo: 'Abonos de venta', icono: 'payments_outlined' }

const Cifra = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'baseline',
  justifyContent: 'space-between',
  gap: 12,
  '& output': { fontSize: 30, fontWeight: 800, letterSpacing: -0.8, fontVariantNumeric: 'tabular-nums' },
  '& .tenue': { color: palette.text.secondary },
}))

interface DatosAbono {
  monto: string
  descuento: string
  metodoPago: string
  nota: string
}

const vacio: DatosAbono = { monto: '', descuento: '', metodoPago: 'EFECTIVO', nota: '' }

const debeDe = (uuid: string) => buscar('ListaVentas').porUuid(uuid)?.saldoPendiente ?? 0

const formularioAbono = (uuid: string) =>
  new Formulario<DatosAbono, AbonoVenta>(vacio, {
    puedeEditar: () => debeDe(uuid) > 0.009,
    revisar({ monto, descuento, metodoPago }) {
      const [pago, rebaja] = [leerDinero(monto || '0'), leerDinero(descuento || '0')]
      const debe = debeDe(uuid)
      if (pago === undefined || pago < 0)
        return { campo: 'monto', mensaje: 'Escribe un importe, como 150.50' }
      if (rebaja === undefined || rebaja < 0) return { campo: 'descuento', mensaje: 'Escribe un importe' }
      if (pago + rebaja <= 0) return { campo: 'monto', mensaje: 'El abono debe ser mayor a 0' }
      if (pago + rebaja > debe + 0.009)
        return { campo: 'monto', mensaje: `Esta venta sólo debe ${formatearDinero(debe)}` }
      const aFavor = aFavorDe(buscar('ListaVentas').porUuid(uuid)!)
      if (metodoPago === METODO_SALDO_FAVOR && pago > aFavor + 0.005)
        return { campo: 'monto', mensaje: `Sólo tiene ${formatearDinero(aFavor)} a su favor` }
      return undefined
    },
    async guardar({ monto, descuento, metodoPago, nota }) {
      const venta = buscar('ListaVentas').porUuid(uuid)!
      const pago = { monto: leerDinero(monto || '0')!, descuento: leerDinero(descuento || '0')! }
      return (await registrarAbono(venta, { ...pago, metodoPago, nota: nota.trim() })).abono
    },
    alFallar: 'No se pudo registrar el abono. Lo que escribiste sigue aquí.',
  })

const entregar = async (venta: ResumenVenta, abono: AbonoVenta, forma: 'abrir' | 'compartir') => {
  const detalle = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
  if (detalle) await entregarComprobanteAbono(detalle, abono, forma)
}

async function eliminar(venta: ResumenVenta, abono: AbonoVenta): Promise<void> {
  const importe = formatearDinero(abono.montoAbono + abono.montoDescuento)
  const lineas = ['Eliminar abono', `Venta ${venta.folio} · ${importe}`]
  const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo: 'Eliminar abono', lineas })
  if (!permiso) return
  await anularAbono(abono, permiso)
  mostrarAviso('Abonos', `Abono eliminado: ${importe} se vuelven a deber`)
}

async function ajustar(venta: ResumenVenta): Promise<void> {
  const sube = await elegirOpcion('Ajustar saldo', [
    {
      valor: false,
      etiqueta: 'Debe menos',
      detalle: 'Un error de precio, algo que regresó',
      icono: 'remove',
    },
    { valor: true, etiqueta: 'Debe más', detalle: 'Un flete, algo que faltó', icono: 'add' },
  ])
  if (sube === undefined) return
  const texto = await ingresarTexto({ titulo: '¿De cuánto es el ajuste?', tipo: 'dinero' })
  const monto = texto === undefined ? undefined : leerDinero(texto)
  if (monto === undefined) return
  const motivo = await ingresarTexto({ titulo: 'Motivo del ajuste' })
  if (!motivo?.trim()) return
  const lineas = [`Ajuste de ${formatearDinero(monto)}`, `Venta ${venta.folio} · ${motivo}`]
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', { titulo: 'Ajustar saldo', lineas })
  if (!permiso) return
  try {
    await ajustarSaldo(venta, { monto, sube, motivo }, permiso)
    mostrarAviso('Abonos', 'Saldo ajustado')
  } catch (error) {
    await avisoError((error as Error).message, { titulo: 'Ajustar saldo', error })
  }
}

interface PropsMovimiento {
  venta: ResumenVenta
  abono: AbonoVenta
  numero: number
}

const Movimiento = ({ venta, abono, numero }: PropsMovimiento) => {
  const anulado = estaAnulado(abono)
  return (
    <div style={{ height: 46 }}>
      <FilaLista
        titulo={`#${numero} ${nombreMovimiento(abono)}`}
        datos={[
          formatearFechaHora(abono.fechaAbono),
          abono.montoAbono > 0 && abono.tipoMovimiento !== 'AJUSTE' && textoMetodoPago(abono),
          abono.motivoAjuste,
          abono.nota,
        ]}
        cifra={importeMovimiento(abono)}
        estado={anulado ? 'Anulado' : complementoTimbrado(abono) ? 'CFDI P timbrado' : undefined}
        tono={anulado ? 'error' : 'normal'}
        anulada={anulado}
        final={
          <MenuMasOpciones
            etiqueta={`Más del abono ${numero}`}
            opciones={[
              {
                icono: 'receipt_long_outlined',
                etiqueta: 'Abrir comprobante',
                alPresionar: () => entregar(venta, abono, 'abrir'),
              },
              {
                icono: 'share_outlined',
                etiqueta: 'Compartir comprobante',
                alPresionar: () => entregar(venta, abono, 'compartir'),
              },
              ...(anulado || complementoTimbrado(abono)
                ? []
                : [
                    {
                      icono: 'delete_outline',
                      etiqueta: 'Eliminar',
                      separadorAntes: true,
                      alPresionar: () => eliminar(venta, abono),
                    },
                  ]),
            ]}
          />
        }
      />
    </div>
  )
}

/** What was paid on one sale, and what comes in now. */
const Abonos = observer(({ venta }: { venta: ResumenVenta }) => {
  const { idUuid } = venta
  const [formulario] = useState(() => formularioAbono(idUuid))
  const { marco, guardar } = useFormulario(formulario, {
    etiqueta: 'Registrar abono',
    titulo: TITULO.titulo,
    recordar: false,
    alGuardar: abono => {
      formulario.reiniciar(vacio)
      mostrarAviso('Abonos', `Abono registrado: ${formatearDinero(abono.montoAbono)}`, {
        accion: { etiqueta: 'Comprobante', alPresionar: () => void entregar(venta, abono, 'abrir') },
      })
    },
  })
  const abonos = buscar('ListaVentas')
    .abonosDe(venta)
    .map(({ abono }) => abono)
    .sort((a, b) => Number(a.fechaAbono ?? 0) - Number(b.fechaAbono ?? 0))
  const debe = venta.saldoPendiente > 0.009
  const liquidar = () => formulario.cambiar('monto', venta.saldoPendiente.toFixed(2))
  const aFavor = aFavorDe(venta)
  const metodos =
    aFavor > 0.005
      ? [...METODOS, { valor: METODO_SALDO_FAVOR, etiqueta: `A favor ${formatearDinero(aFavor)}` }]
      : METODOS
  const elegirMetodo = (metodo: string) => {
    formulario.cambiar('metodoPago', metodo)
    if (metodo === METODO_SALDO_FAVOR && !formulario.datos.monto)
      formulario.cambiar('monto', Math.min(aFavor, venta.saldoPendiente).toFixed(2))
  }
  return (
    <PaginaColumnas
      {...TITULO}
      marco={marco}
      acciones={[
        {
          icono: 'receipt_long_outlined',
          etiqueta: 'Ver venta',
          alPresionar: () => mostrarDetalleDocumento(venta),
        },
        { icono: 'tune', etiqueta: 'Ajustar saldo', alPresionar: () => ajustar(venta) },
      ]}
      columna1={
        <>
          <Seccion
            icono="person_outlined"
            titulo={venta.nombreCliente || 'Público general'}
            subtitulo={`Folio ${venta.folio}`}
          >
            <Cifra>
              <span>Saldo pendiente</span>
              <output>{formatearDinero(venta.saldoPendiente)}</output>
            </Cifra>
            <Cifra>
              <span className="tenue">{`De ${formatearDinero(venta.total)} · ${formatearFechaHora(venta.fechaDocumento)}`}</span>
              {debe && (
                <Boton
                  etiqueta={`Liquidar ${formatearDinero(venta.saldoPendiente)}`}
                  alPresionar={liquidar}
                />
              )}
            </Cifra>
          </Seccion>
          {debe && (
            <Seccion titulo="Registrar abono" icono="add_card">
              <Campo de={formulario} campo="monto" etiqueta="Monto abono" tipo="dinero" autoFocus />
              <SelectorSegmentos
                etiqueta="Método"
                valor={formulario.datos.metodoPago}
                opciones={metodos}
                alCambiar={elegirMetodo}
              />
              <Campo
                de={formulario}
                campo="descuento"
                etiqueta="Descuento (opcional)"
                tipo="dinero"
                ayuda="Lo que ya no tiene que pagar"
              />
              <Campo de={formulario} campo="nota" etiqueta="Nota" pista="Opcional" />
              <Boton
                ancho
                variante="relleno"
                icono="payments_outlined"
                etiqueta="Registrar abono"
                ocupado={formulario.guardando}
                alPresionar={guardar}
              />
            </Seccion>
          )}
        </>
      }
      columna2={
        <Seccion
          titulo="Historial de abonos"
          icono="history"
          subtitulo={contar(abonos.length, ['movimiento', 'movimientos'])}
        >
          {abonos.length === 0 && <span>Sin abonos registrados</span>}
          {abonos.map((abono, i) => (
            <Movimiento key={abono.idUuid} venta={venta} abono={abono} numero={i + 1} />
          ))}
        </Seccion>
      }
    />
  )
})

export default observer(function PantallaAbonosVenta() {
  const venta = useRegistro(buscar('ListaVentas'))
  const { cliente } = useRuta().consulta
  const uuid = typeof venta === 'object' ? venta.idUuid : ''
  useEffect(() => {
    if (uuid) void import('#features/documents/pdfComprobanteAbono')
  }, [uuid])
  if (!venta) return <ListaPorCobrar key={cliente} cliente={cliente} />
  if (typeof venta === 'string')
    return <PaginaSinRegistro {...TITULO} estado={venta} rutaAlterna="/abonos-venta" />
  return <Abonos key={uuid} venta={venta} />
})
