/** The kinds of vehicles that are listed apart, and how each is spoken of. */
export const SEGMENTOS = {
  auto_camioneta: {
    pestana: 'Autos',
    etiqueta: 'Auto / Camioneta',
    icono: 'directions_car_outlined',
    agregar: 'Agregar auto',
    nuevo: 'Nuevo auto / camioneta',
    marcas: 'NISSAN, TOYOTA, VW',
    modelos: 'VERSA, COROLLA, JETTA',
    motor: 'Motor (ej. 1.6L HR16DE)',
    buscar: 'Buscar marca, modelo o motor (ej. Versa 1.6)',
    prelista: 'prelista de autos',
    varios: 'autos',
  },
  moto: {
    pestana: 'Motos',
    etiqueta: 'Motocicleta',
    icono: 'two_wheeler',
    agregar: 'Agregar moto',
    nuevo: 'Nueva motocicleta',
    marcas: 'ITALIKA, HONDA, BAJAJ',
    modelos: 'FT150, NS200, CGL125',
    motor: 'Cilindrada / motor (ej. 150CC VARILLERO)',
    buscar: 'Buscar marca o modelo (ej. FT150, Pulsar)',
    prelista: 'prelista de motos',
    varios: 'motos',
  },
  pesado: {
    pestana: 'Pesado',
    etiqueta: 'Servicio pesado / Diésel',
    icono: 'local_shipping_outlined',
    agregar: 'Agregar pesado',
    nuevo: 'Nueva unidad pesada',
    marcas: 'KENWORTH, FREIGHTLINER',
    modelos: 'T680, CASCADIA',
    motor: 'Motor (ej. 1.6L HR16DE)',
    buscar: 'Buscar marca, modelo o motor (ej. Versa 1.6)',
    prelista: 'prelista de pesado',
    varios: 'pesado',
  },
} as const

/**
 * Taken from the table's keys, so a kind added there belongs to the type at once and there is no
 * second list to keep in step.
 */
export type Segmento = keyof typeof SEGMENTOS

/** What another program called by another word is a car. */
export const segmentoDe = ({ segmento }: { segmento: string }): Segmento =>
  segmento in SEGMENTOS ? (segmento as Segmento) : 'auto_camioneta'

/**
 * Goes through segmentoDe, so an unknown word gets the car's icon instead of a failed lookup:
 * 'moto' gives 'two_wheeler', 'camion' gives 'directions_car_outlined'.
 */
export const iconoVehiculo = (vehiculo: { segmento: string }): string => SEGMENTOS[segmentoDe(vehiculo)].icono

/**
 * The choices keep the order in which the table is written. Their label is the short pestana, not
 * the table's own etiqueta, so 'auto_camioneta' is offered as 'Autos'. Object.keys is typed as
 * plain strings, hence the cast.
 */
export const OPCIONES_SEGMENTO = (Object.keys(SEGMENTOS) as Segmento[]).map(valor => ({
  valor,
  etiqueta: SEGMENTOS[valor].pestana,
  icono: SEGMENTOS[valor].icono,
}))
