import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaDiaMes, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { type CuentaConsignacion, cuentaDe } from './cuentaDe'
import { type Consignacion, obtenerConsignaciones, productorDe } from './ListaConsignaciones'
import { ligarLote, pagarAlProductor, verDocumento } from './moverConsignacion'

const estados = new EstadosRegistro<Consignacion, Consignacion['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Consignación',
  estados: {
    abierta: { filtro: 'Abiertas', etiqueta: 'Abierta', icono: 'handshake_outlined', tono: 'aviso' },
    liquidada: { filtro: 'Liquidadas', etiqueta: 'Liquidada', icono: 'check', tono: 'exito' },
  },
  acciones: [
    { etiqueta: 'Documento del productor', icono: 'picture_as_pdf_outlined', hacer: verDocumento },
    { etiqueta: 'Ligar lote', icono: 'link', en: ['abierta'], hacer: ligarLote },
    {
      etiqueta: 'Liquidar al productor',
      icono: 'payments_outlined',
      en: ['abierta'],
      hacer: pagarAlProductor,
    },
  ],
})

const nuevaLista = () =>
  new ListaFiltrada<Consignacion>({
    fuente: obtenerConsignaciones,
    texto: consignacion => [consignacion.folio, productorDe(consignacion), consignacion.nota],
    filtros: estados.filtros,
    ordenes: { fecha: { etiqueta: 'Más reciente', por: ({ fecha }) => fecha, descendente: true } },
  })

/** What he gets by now: that is looked up in what was sold. */
const Fila = observer(({ consignacion }: { consignacion: Consignacion }) => {
  const [cuenta, setCuenta] = useState<CuentaConsignacion>()
  useEffect(() => {
    let vale = true
    void cuentaDe(consignacion)
      .then(leida => vale && setCuenta(leida))
      .catch(() => {})
    return () => {
      vale = false
    }
  }, [consignacion])
  const { folio, comision, fecha, liquidada } = consignacion
  const piezas = cuenta?.lotes.reduce((suma, { cantidad }) => suma + cantidad, 0) ?? 0
  return (
    <FilaLista
      {...estados.fila(consignacion)}
      titulo={`${folio} · ${productorDe(consignacion)}`}
      datos={[
        fechaDiaMes(fecha),
        `Comisión ${formatearCantidad(comision)} %`,
        piezas > 0 && `${formatearCantidad(piezas)} vendidas por ${formatearDinero(cuenta!.vendido)}`,
        liquidada && `Pagada el ${fechaDiaMes(liquidada)}`,
        consignacion.nota,
      ]}
      cifra={cuenta && formatearDinero(cuenta.neto)}
      menu={estados.acciones(consignacion)}
    />
  )
})

/** What producers left to be sold, and what they get for it. */
export default observer(function PantallaConsignaciones() {
  const lista = useControlador('Consignaciones', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Consignación"
      icono="handshake_outlined"
      registros={['consignación', 'consignaciones']}
      pista="Buscar folio o productor"
      alta={{ etiqueta: 'Nueva consignación', ruta: '/consignacion/nueva' }}
      nombre={({ folio }) => folio}
      dibujar={consignacion => <Fila consignacion={consignacion} />}
      alAbrir={verDocumento}
      vacio={{ titulo: 'Nada en consignación', mensaje: 'Lotes recibidos en consignación y su liquidación.' }}
    />
  )
})
