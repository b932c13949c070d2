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

  async aprender(descripcion: string, claves: ClavesRenglon): Promise<void> {
    await this.carga
    const anterior = this.conTexto(descripcion)
    await this.guardar({ ...(anterior ?? this.nuevo({ descripcion })), ...claves }, anterior)
  }
}

export const obtenerListaConceptos = (): ListaConceptos =>
  obtener('ListaConceptos', () => new ListaConceptos())
