/*
 * Puts articles on a receipt in two ways. By hand, an article is found or created, its quantity,
 * cost and note are typed, and `agregar` checks them, hands them to the `ControladorIngreso` and
 * empties the fields for the next line. By scanner, `escanear` goes straight to the receipt and
 * raises the quantity of a line that is already there. What is typed lives in `LineaSiguiente`,
 * which the component only draws and calls.
 */
import { styled } from '@mui/material/styles'
import { makeAutoObservable, observableRef } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import {
  abrirFormularioArticulo,
  buscarArticulos,
  escanearRecibido,
  precargaDeTexto,
} from '#features/catalogue/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, avisoValidacion } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { InterruptorConIva } from '#ui/fields/InterruptorConIva'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { BuscadorResultados } from '#ui/lists/BuscadorResultados'
import { FilaLista } from '#ui/lists/FilaLista'
import { usePantallaAncha } from '#ui/pantalla'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { type ControladorIngreso, leerCosto, leerPiezas } from './ControladorIngreso'

/**
 * Applies before services are filtered out, so fewer may be shown even where more goods would
 * match.
 */
const RESULTADOS = 15

/** The next line: an article, how many, what one costs. */
class LineaSiguiente {
  /**
   * Held by reference: MobX notices when another article is chosen, but does not wrap the article
   * itself.
   */
  articulo: Articulo | undefined
  /**
   * Text as typed; it becomes a number only in `leerPiezas`, together with the article.
   */
  cantidad = '1'
  nota = ''
  /**
   * Undefined means that nobody has typed a cost. An empty string is something typed: the field
   * was cleared.
   */
  private escrito: string | undefined

  constructor(private readonly ingreso: ControladorIngreso) {
    // `autoBind` lets `escribirCosto` and `escanear` be passed on as bare callbacks without losing
    // `this`.
    makeAutoObservable<this, 'ingreso'>(this, { articulo: observableRef, ingreso: false }, { autoBind: true })
  }

  elegir(articulo: Articulo | undefined) {
    this.articulo = articulo
    // A cost typed for one article must not stay for the next.
    this.escrito = undefined
  }

  /** What it costs by its record, until somebody types what the paper says. */
  get costo(): string {
    // With `??` a cleared field stays empty; `||` would bring the recorded cost back while
    // somebody is still typing.
    return this.escrito ?? (this.articulo ? this.ingreso.costoDe(this.articulo) : '')
  }

  escribirCosto(texto: string) {
    this.escrito = texto
  }

  /** Answers whether there is a new line. */
  async agregar(): Promise<boolean> {
    const { articulo, ingreso } = this
    const [piezas, costo] = [leerPiezas(this.cantidad, articulo), leerCosto(this.costo)]
    // Only the first thing missing is told, in the order of the fields. A cost of 0 passes,
    // because just undefined counts as missing.
    const falta =
      (!articulo && 'Busca y elige un artículo de la lista antes de agregar la línea') ||
      (piezas === undefined && 'La cantidad debe ser mayor a 0') ||
      (costo === undefined && 'El costo debe ser mayor o igual a 0')
    if (falta) {
      await avisoValidacion(falta)
      return false
    }
    // Passes `escrito` and not `costo`, so the receipt can tell a typed cost from one that comes
    // from the record.
    ingreso.agregar(articulo!, piezas!, { costo: this.escrito, nota: this.nota.trim() })
    this.elegir(undefined)
    this.cantidad = '1'
    this.nota = ''
    return true
  }

  /** One piece after the other goes past the scanner: the same code again is one more, or as many as were typed. */
  async escanear(codigo: string) {
    const articulo = await escanearRecibido(codigo)
    if (!articulo) return
    // A typed quantity counts for the scan only while no article is chosen; otherwise it belongs
    // to that article. With 6 typed, the first scan brings 6 pieces and the next one makes 7. A
    // quantity that can't be read counts as 1.
    const piezas = (!this.articulo && leerPiezas(this.cantidad, articulo)) || 1
    // Used up by this scan, or the next code would bring as many again.
    if (!this.articulo) this.cantidad = '1'
    // Where the article has several lines, the last one grows.
    const suya = this.ingreso.f.datos.lineas.findLast(linea => linea.articulo === articulo.idUuid)
    const total = (suya?.cantidad ?? 0) + piezas
    if (suya) this.ingreso.ponerCantidad(suya, total)
    else this.ingreso.agregar(articulo, piezas)
    // Whoever holds the scanner may not see the list.
    avisarHecho(articulo.nombre, formatearCantidad(total))
  }
}

const Campos = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'end',
  gap: 10,
  '& > div': { flex: '1 1 100px' },
  '& > .costo': { flex: '2 1 170px' },
  '& > .nota': { flex: '3 1 200px' },
})

/** Finds an article by name, code or scanner and puts it on the receipt. */
export const AgregarLinea = observer(({ ingreso }: { ingreso: ControladorIngreso }) => {
  const linea = useControlador('LineaSiguiente', () => new LineaSiguiente(ingreso))
  const buscador = useRef<HTMLInputElement>(null)
  const cantidad = useRef<HTMLInputElement>(null)
  // Also gets the answer of the form for a new article; undefined changes nothing. The quantity is
  // selected a frame later, once the choice has been drawn, so that typing replaces the 1.
  const elegir = (articulo: Articulo | undefined) => {
    if (!articulo) return
    linea.elegir(articulo)
    requestAnimationFrame(() => cantidad.current?.select())
  }
  const seVenLineas = usePantallaAncha()
  const agregar = async () => {
    // Taken before the call, because a successful `agregar` empties both and the notice below
    // still needs them.
    const { articulo, cantidad } = linea
    if (!(await linea.agregar())) return
    buscador.current?.focus()
    // On a narrow screen the new line is out of sight, so a notice confirms it.
    if (!seVenLineas) avisarHecho(articulo!.nombre, cantidad)
  }
  // F3 selects the search text; while an article is chosen the search field isn't drawn and there
  // is nothing to select.
  useAtajos(10, [{ tecla: 'F3', etiqueta: 'Buscar artículo', accion: () => buscador.current?.select() }], {
    titulo: 'Ingreso',
    alEscanear: linea.escanear,
  })
  const { articulo } = linea
  return (
    <>
      {articulo ? (
        <FilaLista
          inicio={<MiniaturaArticulo url={articulo.imagenUrl} lado={36} />}
          titulo={articulo.nombre}
          datos={[articulo.sku && `SKU ${articulo.sku}`, 'Ajusta cantidad y costo y pulsa «Agregar línea»']}
          elegida
          final={
            <BotonIcono
              icono="close"
              etiqueta="Quitar selección"
              alPresionar={() => linea.elegir(undefined)}
            />
          }
        />
      ) : (
        <BuscadorResultados<Articulo>
          pista="Buscar artículo por nombre, SKU o código"
          refCampo={buscador}
          hallar={texto => buscarArticulos(texto, RESULTADOS).filter(({ esServicio }) => !esServicio)}
          clave={({ idUuid }) => idUuid}
          nombre={({ nombre }) => nombre}
          alElegir={elegir}
          dibujar={({ nombre, sku, imagenUrl, precioCompra, stock }) => (
            <FilaLista
              inicio={<MiniaturaArticulo url={imagenUrl} lado={36} />}
              titulo={nombre}
              datos={[
                sku && `SKU ${sku}`,
                `Stock ${formatearCantidad(stock)}`,
                seVeCosto() && `Compra ${formatearDinero(precioCompra)} sin IVA`,
              ]}
            />
          )}
          sinResultados={texto => (
            <Boton
              variante="tonal"
              icono="add"
              etiqueta="Crear artículo nuevo"
              alPresionar={async () =>
                elegir(await abrirFormularioArticulo({ precarga: precargaDeTexto(texto) }))
              }
            />
          )}
        />
      )}
      <Campos data-enter-propio>
        <div>
          <CampoTexto
            tipo={articulo?.permiteDecimales ? 'decimal' : 'entero'}
            etiqueta="Cantidad"
            refCampo={cantidad}
            valor={linea.cantidad}
            alCambiar={texto => {
              linea.cantidad = texto
            }}
            alEnviar={agregar}
          />
        </div>
        <div className="costo">
          <CampoTexto
            tipo="dinero"
            etiqueta={`Costo unitario ${ingreso.conIva ? 'con' : 'sin'} IVA`}
            valor={linea.costo}
            alCambiar={linea.escribirCosto}
            alEnviar={agregar}
            final={<InterruptorConIva conIva={ingreso.conIva} alCambiar={ingreso.cambiarConIva} />}
          />
        </div>
        <div className="nota">
          <CampoTexto
            etiqueta="Nota línea"
            pista="Nota línea (opcional)"
            maximo={250}
            valor={linea.nota}
            alCambiar={texto => {
              linea.nota = texto
            }}
            alEnviar={agregar}
          />
        </div>
        <Boton variante="tonal" icono="add" etiqueta="Agregar línea" alPresionar={agregar} />
      </Campos>
    </>
  )
})
