import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { obtener } from '#registry'
import { sinAcentos } from '#ui/text/sinAcentos'

declare module '#registry' {
  interface Servicios {
    ListaConceptos: ListaConceptos
  }
}

const COLUMNAS = {
  descripcion: columna.texto(),
  claveProdServ: columna.texto('clave_prod_serv'),
  claveUnidad: columna.texto('clave_unidad'),
  objetoImp: columna.texto('objeto_imp'),
}

export type Concepto = RegistroDe<typeof COLUMNAS>
export type ClavesRenglon = Pick<Concepto, 'claveProdServ' | 'claveUnidad' | 'objetoImp'>

const igual = (texto: string) => sinAcentos(texto).toLowerCase().replace(/\s+/g, ' ').trim()
/** "Recarga $50" and "Recarga $100" have the same, and "de" tells nothing. */
const palabrasDe = (texto: string): readonly string[] => igual(texto).match(/[a-zñ]{3,}/g) ?? []

/** What invoices call things that are sold without being in the catalogue: the next one like it needs no search. */
export class ListaConceptos extends RegistrosConfiguracion<Concepto> {
  constructor() {
    super({
      entrada: 'facturacion.concepto',
      tipo: 'concepto_factura',
      titulo: 'Concepto de factura',
      nombre: ({ descripcion }) => descripcion,
      ...describir(COLUMNAS),
      claves: { texto: ({ descripcion }) => [igual(descripcion)] },
    })
  }

  conTexto(texto: string): Concepto | undefined {
    return this.por('texto', igual(texto)).at(-1)
  }

  /** Those that share most words with a text first, the others by their name. */
  parecidosA(texto: string): readonly Concepto[] {
    const suyas = palabrasDe(texto)
    const comunes = new Map(
      this.todos.map(concepto => {
        const palabras = palabrasDe(concepto.descripcion)
        return [concepto, suyas.filter(palabra => palabras.includes(palabra)).length]
      }),
    )
    return this.todos.toSorted(
      (a, b) => comunes.get(b)! - comunes.get(a)! || a.descripcion.localeCompare(b.descripcion, 'es'),
    )
  }

  async aprender(descripcion: string, claves: ClavesRenglon): Promise<void> {
    await this.carga
    const anterior = this.conTexto(descripcion)
    await this.guardar({ ...(anterior ?? this.nuevo({ descripcion })), ...claves }, anterior)
  }
}

export const obtenerListaConceptos = (): ListaConceptos =>
  obtener('ListaConceptos', () => new ListaConceptos())
