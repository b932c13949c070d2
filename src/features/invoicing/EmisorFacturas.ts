import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { ApiFacturacion } from './ApiFacturacion'
import { type ConfiguracionFacturacion, configuracionDesdeMapa } from './ConfiguracionFacturacion'

declare module '#registry' {
  interface Servicios {
    EmisorFacturas: EmisorFacturas
  }
}

/** There is one of it. */
const ID = '00000000-0000-5000-8000-0000000e0001'

interface Recordado extends ConfiguracionFacturacion {
  readonly idUuid: string
  readonly numero: number
}

/** The shop as issuer of invoices, as the cloud last told it: it can be read without internet, too. */
export class EmisorFacturas {
  private readonly recordados = new RegistrosEquipo<Recordado>({
    tipo: 'emisor_facturas',
    titulo: 'Emisor de facturas',
    nombre: ({ razonSocial }) => razonSocial,
    leer: (campos, numero) => ({
      ...configuracionDesdeMapa(campos),
      idUuid: ID,
      numero,
    }),
    escribir: ({ servicioEstado, razonSocial, regimenFiscal, codigoPostal, ...resto }) => ({
      configurada: resto.configurada,
      ambiente: resto.ambiente,
      serie: resto.serie,
      rfc: resto.rfc,
      servicio_estado: servicioEstado,
      razon_social: razonSocial,
      regimen_fiscal: regimenFiscal,
      codigo_postal: codigoPostal,
    }),
  })

  /** Nothing while the cloud has never told. */
  get configuracion(): ConfiguracionFacturacion | undefined {
    return this.recordados.porUuid(ID)
  }

  /** Asks the cloud; where it doesn't answer, what it last said. */
  async leer(): Promise<ConfiguracionFacturacion | undefined> {
    await this.recordados.carga
    const nueva = await ApiFacturacion.configuracion(this.configuracion)
    if (nueva) await this.recordados.guardar({ ...this.recordados.nuevo({ idUuid: ID }), ...nueva })
    return this.configuracion
  }
}
