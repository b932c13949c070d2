/*
 * Asks the search of a spare parts shop what customers ask, and expects one given part in first
 * place. The table of parts becomes products, part records and links to vehicles, all stored once
 * before the first question. The questions then only read that shop, so their order doesn't
 * matter. Each part thus competes with all the others, and a new line in the table can change
 * which one comes first for a question that is already there.
 */
import { beforeAll, expect, it } from 'vitest'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { idDeAplicacion, obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { prelistaDe } from '#features/autoparts/vehicles/prelistas'
import { OPCIONES_SEGMENTO } from '#features/autoparts/vehicles/segmentos'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { obtenerIndiceBusqueda } from './IndiceBusqueda'

/** Name as the shop writes it | models that it fits | position | maker | part number */
const PIEZAS = `
Balata delantera | TSURU III, SENTRA | delantera | FRITEC | GP-1593
Balata delantera cerámica | VERSA, MARCH | delantera | BREMBO | P56093
Balata trasera | VERSA, TSURU III | trasera | WAGNER | ZD-911
Zapatas traseras | AVEO, CHEVY | trasera | FRITEC | Z-714
Disco de freno ventilado | JETTA A4 / CLASICO | delantera | BREMBO | 09.7010
Filtro de aceite | JETTA A4 / CLASICO, GOL / SAVEIRO | unica | GONHER | GP-58
Filtro de aceite | TSURU III, VERSA, MARCH | unica | GONHER | GP-49
Filtro de aire | AVEO, CHEVY | unica | GONHER | GA-300
Bujía de iridio | TSURU III, SENTRA | unica | NGK | BKR5E
Juego de cables de bujía | CHEVY, TORNADO | juego | BOSCH | BC-1120
Acumulador LTH 12V 500 amp | VERSA, TSURU III, AVEO | unica | LTH | L-42-500
Marcha | TSURU III | unica | VALEO | M0T20171
Alternador 90A | JETTA A4 / CLASICO | unica | VALEO | 437454
Amortiguador | VERSA | delantera_izq | MONROE | 72401
Amortiguador | VERSA | delantera_der | MONROE | 72402
Amortiguador trasero | AVEO | trasera | GABRIEL | G63900
Bieleta barra estabilizadora | TSURU III | delantera | TRW | JTS-405
Terminal de dirección | TSURU III, NP300 | izquierda | MOOG | ES-3490
Rótula inferior | NP300, URVAN NV350 | inferior | MOOG | K-500100
Horquilla con buje | JETTA A4 / CLASICO | derecha | TRW | JTC-1003
Maza con balero | JETTA A4 / CLASICO, GOL / SAVEIRO | trasera | SKF | VKBA-3569
Banda de tiempo | AVEO, CHEVY | unica | GATES | T-195
Kit de clutch | TSURU III, SENTRA | unica | LUK | 620-1168
Bomba de gasolina | JETTA A4 / CLASICO | unica | BOSCH | F000TE
Bomba de agua | AVEO | unica | GMB | GWG-95
Radiador | TSURU III | unica | VALEO | 376-7801
Termostato | SEDAN VOCHO, JETTA A4 / CLASICO | unica | WAHLER | 4256
Retén de cigüeñal | SEDAN VOCHO | trasera | TF VICTOR | 65192
Junta de cabeza | TSURU III | unica | TF VICTOR | CA-2210
Faro | VERSA | derecha | DEPO | 215-11D5R
Calavera | TSURU III | izquierda | TYC | 11-1871L
Bulbo de temperatura | GOL / SAVEIRO, JETTA A4 / CLASICO | unica | FACET | 7.3182
Fascia delantera | AVEO | delantera | DEPO | FD-88
Mofle trasero | AVEO | trasera | BOSAL | MF-31
Sensor de oxígeno | JETTA A4 / CLASICO | unica | BOSCH | 0258
Cadena 428 x 118 | FT150 / FT150G, DM200 / DM250 | unica | DID | 428H118
Balata de tambor | FT150 / FT150G | trasera | VESRAH | VB-148
Llanta 2.75-18 | FT150 / FT150G, GL150 CARGO | delantera | PIRELLI | MT-15
Filtro de diesel | CASCADIA, T680 / T800 | unica | DONALDSON | P551313
Anticongelante rosa galón | | | PRESTONE | AF-2000
Aceite 20W50 multigrado 1 L | | | QUAKER | 20W50
Foco H4 60/55W | | | OSRAM | 64193
Tapete universal | | | ARMOR | TU-4`
  .trim()
  .split('\n')
  .map(linea => {
    // Split at the bare bar and trimmed afterwards, since empty columns share their spaces: cut at
    // " | ", the line "Foco H4 60/55W | | | OSRAM | 64193" would yield four pieces, and the maker
    // would land in the position.
    const [nombre = '', modelos = '', posicion = '', marca = '', numero = ''] = linea
      .split('|')
      .map(t => t.trim())
    // Only the comma parts models: "JETTA A4 / CLASICO, GOL / SAVEIRO" are two, each with its
    // slash. Without the filter an empty column would give one model named "" instead of none.
    return { nombre, modelos: modelos.split(', ').filter(Boolean), posicion, marca, numero }
  })

/** As it is asked for at the counter, and the number of the part that comes first. */
const PREGUNTAS = `
balata tsuru | GP-1593
pastillas para tsuru 94 | GP-1593
balatas traseras versa 2015 | ZD-911
balata ceramica march | P56093
amortigador aveo | G63900
termostato vohco | 4256
calavera izq tusru | 11-1871L
radeador tsuru | 376-7801
filtro de aceite jetta a4 | GP-58
filtro aceite vw jetta | GP-58
filtro aceite nissan 2014 | GP-49
filtro de aire chevy 2005 | GA-300
bujias tsuru | BKR5E
cables bujia chevy | BC-1120
bateria para versa | L-42-500
motor de arranque tsuru | M0T20171
alternador jetta 2004 | 437454
amortiguador izquierdo versa | 72401
amortiguador delantero der versa | 72402
amortiguador aveo | G63900
cacahuate tsuru | JTS-405
terminal np300 | ES-3490
rotula np300 2012 | K-500100
balero trasero jetta | VKBA-3569
banda tiempo aveo 1.6 | T-195
embrague tsuru | 620-1168
bomba gasolina jetta | F000TE
bomba agua aveo | GWG-95
radiador de tsuru 2001 | 376-7801
termostato vocho | 4256
reten cigueñal vocho | 65192
empaque cabeza tsuru | CA-2210
faro derecho versa 2016 | 215-11D5R
calavera izq tsuru | 11-1871L
bulbo temperatura gol | 7.3182
defensa aveo 2012 | FD-88
silenciador aveo | MF-31
sonda lambda jetta | 0258
faro lado copiloto versa | 215-11D5R
zapatas chevy 2005 | Z-714
cadena ft150 | 428H118
balata italika ft150 | VB-148
llanta honda cargo | MT-15
filtro cascadia | P551313
refrigerante | AF-2000
balata brembo versa | P56093
gp1593 | GP-1593
gp 49 | GP-49
monroe versa | 72401`
  .trim()
  .split('\n')
  .map(linea => linea.split(' | ') as [string, string])

beforeAll(async () => {
  // The products get nothing but a name and "S" with their place in the table. Maker, part number
  // and position are told only by the records below, so "gp1593" or "monroe versa" can't be
  // answered from the product alone.
  await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: PIEZAS.map(({ nombre }, i) => ({ nombre, sku: `S${i}` })),
  })
  const refacciones = obtenerRefacciones()
  await refacciones.cargar()
  const vehiculos = OPCIONES_SEGMENTO.flatMap(({ valor }) => prelistaDe(valor))
  // All listed vehicles are saved, also those that no part here fits. The links below point to
  // them by their idUuid.
  await refacciones.vehiculos.guardarVarios(vehiculos)
  const articulos = buscar('ListaArticulos').todos
  const partes = PIEZAS.flatMap(({ modelos, posicion, marca, numero }, i) => {
    // Found by sku and not by name, because names repeat: "Amortiguador" stands there twice, once
    // for the left side and once for the right.
    const articulo = articulos.find(({ sku }) => sku === `S${i}`)!
    const ficha: Partial<DatosFicha> = { numero_parte: numero, marca_pieza: marca, posicion_pieza: posicion }
    // The whole model name must be equal, as the list is an array: "TSURU" would match no "TSURU
    // III". A misspelt model raises no error here, the part just gets no link to it. One name may
    // match several vehicles, and each gets its own link.
    const suyos = vehiculos.filter(({ modelo }) => modelos.includes(modelo))
    // Where there is nothing to change, the empty array vanishes in flat(), so that only real
    // changes reach the operation.
    return [
      refacciones.cambioFicha(articulo, ficha) ?? [],
      ...suyos.map(({ idUuid }) => {
        const datos = {
          idProducto: articulo.idUuid,
          idVehiculo: idUuid,
          posicion: posicion || 'unica',
          notas: '',
        }
        // The id is worked out from the same data that are stored beside it, hence they are put
        // together first.
        return refacciones.aplicaciones.cambio({ idUuid: idDeAplicacion(datos), ...datos }) ?? []
      }),
    ].flat()
  })
  // The changes of all parts are joined and registered as one operation. It is awaited, since the
  // questions read these records back.
  await registrarOperacion({ tipo: 'articulo.actualizar', descripcion: '', ...unirPartes(partes) })
})

it.each(PREGUNTAS)('"%s" → %s', (pregunta, numero) => {
  // Two different things are called buscar here: the inner one fetches the product list from the
  // registry, the outer one searches in it.
  const { articulos } = obtenerIndiceBusqueda().buscar(buscar('ListaArticulos').todos, pregunta)
  const hallados = articulos.map(articulo => obtenerRefacciones().fichaDe(articulo)?.numero_parte)
  // Only the first place counts. "monroe versa" fits both 72401 and 72402, and the first of them
  // is expected. When nothing is found, hallados[0] is undefined and the test fails.
  expect(hallados[0]).toBe(numero)
})
