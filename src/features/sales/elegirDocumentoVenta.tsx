import { useTheme } from '@mui/material/styles'
import { compareShallow, reaction } from 'mobx'
import { useEffect, useState } from 'react'
import { lineasComoSeLeen } from '#business/document/comoSeLee'
import { esVenta, nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { buscar } from '#registry'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import { conAnteriores } from './conAnteriores'
import { estadoVenta, textosBuscables } from './history/textosHistorial'
import { obtenerIndiceVentas } from './IndiceVentas'

type Cuales = (venta: ResumenVenta) => boolean

/** Sales and quotes to pick from; the likely ones first, until something is searched for. */
export function documentosParaElegir(probable?: Cuales, sirve?: Cuales): ListaFiltrada<ResumenVenta> {
  const lista: ListaFiltrada<ResumenVenta> = new ListaFiltrada<ResumenVenta>({
    fuente: () => {
      const { recientes, cargada, falla } = buscar('ListaVentas')
      const todos =
        !probable || lista.busqueda.trim()
          ? recientes
          : [...recientes.filter(probable), ...recientes.filter(venta => !probable(venta))]
      return { todos, cargada, falla }
    },
    entra: sirve,
    texto: textosBuscables,
    filtros: sirve
      ? []
      : [
          { clave: 'todos', etiqueta: 'Todos', grupo: 'tipo' },
          { clave: 'ventas', etiqueta: 'Ventas', grupo: 'tipo', fijo: true, pasa: esVenta },
          {
            clave: 'cotizaciones',
            etiqueta: 'Cotizaciones',
            grupo: 'tipo',
            fijo: true,
            pasa: venta => !esVenta(venta),
          },
        ],
  })
  return lista
}

export interface OpcionesDocumento {
  titulo?: string
  /** Whose documents come first … */
  idCliente?: number
  /** … or which ones. */
  probable?: Cuales
  /** Only these are offered. */
  sirve?: Cuales
  /** What is in them is told, too: most of those who come back are nobody in particular. */
  conArticulos?: boolean
}

/** "CLAVO y 2 más", once it was read: only what is in sight is. */
function useArticulos({ idUuid }: ResumenVenta, conArticulos: boolean): string {
  const [articulos, setArticulos] = useState('')
  useEffect(() => {
    if (!conArticulos) return
    let aLaVista = true
    const leer = async () => {
      const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
      const [primero, ...otros] = lineasComoSeLeen(venta?.items ?? [])
      if (aLaVista && primero)
        setArticulos(`${nombreLineaConDetalle(primero)}${otros.length > 0 ? ` y ${otros.length} más` : ''}`)
    }
    // Without it the row still tells who, when and how much.
    void leer().catch(() => {})
    return () => {
      aLaVista = false
    }
  }, [idUuid, conArticulos])
  return articulos
}

interface PropsFila {
  venta: ResumenVenta
  conArticulos?: boolean
  /** Of the customer whom it is for. */
  suyo: boolean
}

function FilaDocumento({ venta, conArticulos = false, suyo }: PropsFila) {
  const { acento } = useTheme().palette.marca
  const { descripcion, fechaDocumento, folio, total } = venta
  const articulos = useArticulos(venta, conArticulos)
  const nota = sinMarcaEspera(descripcion)
  const icono = esVenta(venta) ? 'receipt_long_outlined' : 'request_quote_outlined'
  return (
    <FilaLista
      icono={esEnEspera(descripcion) ? 'pause' : icono}
      color={suyo ? acento : undefined}
      titulo={nombreComprador(venta)}
      datos={[fechaConHora(fechaDocumento), folio, nota, articulos]}
      cifra={formatearDinero(total)}
      estado={estadoVenta(venta)}
    />
  )
}

/** Lets the user pick a sale or a quote that another record belongs to. */
export async function elegirDocumentoVenta({
  titulo = 'Vincular venta o cotización',
  idCliente = 0,
  probable = idCliente > 0 ? venta => venta.idCliente === idCliente : undefined,
  sirve,
  conArticulos,
}: OpcionesDocumento = {}): Promise<ResumenVenta | undefined> {
  const lista = documentosParaElegir(probable, sirve)
  // All of his, also the quote of last year.
  if (idCliente > 0) void conAnteriores(ventas => ventas.traerDeCliente(idCliente))
  const indice = obtenerIndiceVentas()
  // An old one is there as soon as somebody looks for it, and it can be found.
  const soltar = reaction(
    () => [lista.busqueda.trim(), indice.leido] as const,
    async ([busqueda]) => busqueda && buscar('ListaVentas').traer(await indice.buscar(busqueda)),
    { delay: 200, equals: compareShallow },
  )
  try {
    return await elegirRegistro({
      titulo,
      icono: 'receipt_long_outlined',
      pista: 'Buscar cliente, folio, monto, tipo o descripción',
      lista,
      nombre: venta => `${venta.folio} ${nombreComprador(venta)}`,
      completas: true,
      dibujar: venta => (
        <FilaDocumento
          venta={venta}
          conArticulos={conArticulos}
          suyo={idCliente > 0 && venta.idCliente === idCliente}
        />
      ),
    })
  } finally {
    soltar()
  }
}
