/*
 * Measures how well IndiceBusqueda understands people, with a made-up catalogue of groceries,
 * hardware and car parts. Each line of the two lists holds a query and, behind " = ", a regular
 * expression for the name that should turn up. The catalogue becomes articles once, one index
 * serves all queries, and each list passes or fails by its share of misses, not by any single
 * query. A change to the search may therefore lose one query and win another without breaking the
 * test.
 */
import { expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { IndiceBusqueda } from './IndiceBusqueda'

/** As shops write them: some in capitals, some abbreviated, the size before or after the maker. */
const CATALOGO = `
Aceite vegetal San Lázaro 1 L
Aceite vegetal San Lázaro 500 ml
Aceite de oliva Tres Ríos 250 ml
Agua mineral Del Patio 600 ml
Agua mineral Del Patio 2 L
Agua purificada Campo Verde 1 L
AGUA PURIFICADA GARRAFON 20 L
Agua fresca de jamaica en polvo Don Chuy 15 g
Arroz súper extra San Lázaro 1 kg
Arroz súper extra San Lázaro 500 g
Arroz integral Campo Verde 1 kg
Atole de vainilla Mi Ranchito 47 g
Atún en agua Tres Ríos 140 g
Atún en aceite Tres Ríos 140 g
Avena en hojuelas La Parcela 400 g
Azúcar estándar La Parcela 1 kg
Azúcar estándar La Parcela 2 kg
Azúcar refinada La Parcela 1 kg
Azúcar mascabado Campo Verde 500 g
Bebida hidratante de lima 600 ml
Bolsa para basura negra grande c/10
Bolsa de camiseta mediana 1 kg
Cacahuate japonés Don Chuy 200 g
Cacahuate enchilado Don Chuy 200 g
Café soluble La Norteña 50 g
Café soluble La Norteña 200 g
Café de olla molido Doña Lupe 250 g
Caldo de pollo en cubos c/8
Cereal de maíz azucarado 300 g
Cerillos clásicos caja 50
Chicharrón de harina Sol de Mayo 100 g
Chile jalapeño en rajas La Estación 220 g
Chiles chipotles La Estación 105 g
Chocolate de mesa Doña Lupe 540 g
Chocolate en polvo Doña Lupe 400 g
Cigarros rojos cajetilla 20
Cloro concentrado Sol de Mayo 950 ml
Crema ácida Mi Ranchito 450 ml
Crema dental menta 100 ml
Cepillo dental mediano
Desodorante en barra caballero 45 g
Detergente en polvo Sol de Mayo 1 kg
Detergente en polvo Sol de Mayo 250 g
Detergente líquido para ropa Sol de Mayo 830 ml
Escoba de plástico
Elote dorado en lata La Estación 220 g
Fibra verde para trastes
Frijol negro San Lázaro 1 kg
Frijol negro San Lázaro 500 g
Frijol pinto San Lázaro 1 kg
Frijoles refritos en lata La Estación 430 g
Galletas marías Tres Ríos 170 g
Galletas saladas Tres Ríos chico 200 g
Galletas saladas Tres Ríos 500 g
Galletas de chocolate Tres Ríos 117 g
Gelatina de fresa en polvo 120 g
Gomitas enchiladas Don Chuy 100 g
Harina de maíz El Molinito 1 kg
Harina de trigo El Molinito 1 kg
Huevo blanco kg
Huevo blanco cartera 30
Insecticida en aerosol 400 ml
Jabón de barra para ropa La Norteña 400 g
Jabón de tocador rosa 150 g
Jamón de pavo Mi Ranchito 250 g
Jugo de naranja Campo Verde 1 L
Lavatrastes líquido limón Sol de Mayo 500 ml
Leche entera Mi Ranchito 1 L
Leche deslactosada Mi Ranchito 1 L
Leche evaporada Mi Ranchito 360 g
Leche condensada Mi Ranchito 387 g
Leche en polvo Mi Ranchito 120 g
Lenteja La Parcela 500 g
Limpiador de pino Sol de Mayo 1 L
Limpiador multiusos lavanda Sol de Mayo 1 L
Mantequilla sin sal 90 g
Mayonesa con limón La Estación 390 g
Mazapán de cacahuate Don Chuy
Mermelada de fresa Doña Lupe 270 g
Miel de abeja Campo Verde 300 ml
Mole poblano Doña Lupe 235 g
Mostaza La Estación 210 g
Néctar de mango Campo Verde 335 ml
Palomitas de mantequilla para microondas
Paleta de tamarindo Don Chuy
Pan de caja blanco grande 680 g
Pan dulce surtido
Pañal etapa 4 c/14
Papas fritas con sal Don Chuy 45 g
Papas fritas con sal El Molinito 45 g
Papas adobadas Don Chuy 45 g
Papel higiénico doble hoja c/4
Papel aluminio 7 m
Pasta para sopa fideo El Molinito 200 g
Pasta para sopa codito El Molinito 200 g
Pilas alcalinas AA c/4
Pilas alcalinas AAA c/2
Puré de tomate La Estación 210 g
Queso panela Mi Ranchito 400 g
Queso oaxaca kg
Rastrillo desechable c/2
Refresco de cola Del Patio 600 ml
Refresco de cola Del Patio 2 L
Refresco de cola Del Patio lata 355 ml
Refresco de toronja Del Patio 600 ml
Refresco de manzana Del Patio 2 L
Sal de mesa El Molinito 1 kg
Sal de mesa La Parcela 500 g
Salchicha de pavo Mi Ranchito 500 g
Salsa cátsup La Estación 320 g
Salsa picante botella Don Chuy 150 ml
Sardina en tomate Tres Ríos 425 g
Servilletas blancas c/100
Shampoo de manzanilla 400 ml
Suavizante de telas Sol de Mayo 850 ml
Toalla femenina nocturna c/10
Toallas de cocina c/2
Tortillas de harina c/10
Tostadas horneadas c/18
Totopos con sal El Molinito 200 g
Trapeador de algodón
Vaso desechable 8 oz c/50
Veladora de vaso
Vinagre blanco La Estación 500 ml
Yogur para beber fresa 220 g
Abrazadera sin fin 1/2"
Abrazadera sin fin 1"
Arco para segueta
Alambre recocido cal. 18 kg
Apagador sencillo blanco
Armella abierta 1/4"
Bisagra cuadrada 3"
Brocha de cerda natural 2"
Brocha de cerda natural 4"
Broca para concreto 1/4"
Broca para concreto 3/8"
Broca para metal HSS 1/4"
Broca para metal HSS 3/8"
Broca para madera 1/2"
CABLE THW CAL 12 NEGRO METRO
CABLE THW CAL 14 ROJO METRO
Cable uso rudo 2x14 metro
Candado de hierro 38 mm
Candado de hierro 50 mm
Cemento gris 50 kg
Cemento para PVC 145 ml
Cerradura de sobreponer derecha
Chalupa galvanizada
Cincel corta frío 3/4"
Cinta de aislar negra 18 m
Cinta de teflón 1/2"
Cinta métrica 5 m
Clavo estándar con cabeza 2"
Clavo estándar con cabeza 3"
Clavo para concreto 1"
Codo de cobre 90° 1/2"
Codo de cobre 90° 3/4"
Codo de PVC 90° Forza 1/4"
Codo de PVC 90° Forza 1/2"
Codo de PVC 90° Forza 3/4"
Codo de PVC 90° Forza 1"
Codo de PVC 90° Forza 1 1/2"
Codo de PVC 90° Forza 2"
Codo de PVC 90° Forza 4"
Coladera de bronce 4"
Contacto doble polarizado
Cople galvanizado 1/2"
Cople galvanizado 3/4"
Cutter profesional 18 mm
Desarmador plano 1/4 x 4"
Desarmador de cruz 1/4 x 4"
Disco de corte para metal 4 1/2"
Disco de corte para metal 7"
Disco de desbaste 4 1/2"
Escalera de aluminio 6 peldaños
Espátula flexible 3"
Esmeriladora angular 4 1/2" 850 W
Foco LED 9 W luz blanca
Foco LED 14 W luz cálida
Flexómetro profesional 8 m
Guantes de carnaza
Impermeabilizante rojo 19 L
Lija de agua grano 220
Llave ajustable 10"
Llave combinada 13 mm
Llave combinada 1/2"
Llave de paso Forza 1/2"
Llave de paso Forza 1/4"
Llave de paso Tepeyac 2 1/2"
Llave para lavabo cromada
Llave stilson 14"
Manguera de jardín 15 m
Manguera flexible para lavabo 55 cm
Martillo de uña 16 oz
Marro 3 lb
Niple galvanizado 1/2"
Pala redonda mango largo
Pegamento instantáneo 3 g
Pija para lámina 1/4" x 1"
Pija punta de broca 1/4" x 1"
Pintura vinílica blanca 19 L
Pintura vinílica blanca 4 L
Pintura de esmalte negro 1 L
Pinza de corte diagonal 7"
Pinza de presión 10"
Poliducto naranja 1/2" 50 m
Reducción bushing de PVC 3/4" a 1/2"
Resanador para pared 1 kg
Remache de aluminio 1/8"
Rodillo para pintar 9"
Rondana plana 1/4"
Rondana plana 3/8"
Rondana de presión 3/8"
Segueta bimetálica 12"
Silicón transparente 280 ml
Socket de baquelita
Taladro percutor 1/2" 600 W
Taquete de plástico 1/4"
Taquete de plástico 3/8"
Taquete expansivo 1/2"
Tee de PVC 1/2"
Tee de cobre 1/2"
Thinner estándar 1 L
Tinaco tricapa 1100 L
Tornillo hexagonal grado 5 1/4" x 2"
Tornillo hexagonal grado 5 3/8" x 2"
Tornillo para madera 1"
Tornillo para tablaroca 1"
Tubo conduit pared delgada 1/2" 3 m
Tubo de cobre tipo M 1/2" 6 m
Tubo hidráulico de PVC 1/2" 6 m
Tubo hidráulico de CPVC 1/2" 3 m
Tuerca hexagonal 3/8"
Válvula de esfera Tepeyac 1"
Válvula de esfera Tepeyac 1/2"
Varilla corrugada 3/8" 12 m
WC ONE PIECE BLANCO
Yeso blanco 40 kg
Aceite de motor 20W50 Potencia Total 1 L
Aceite de motor 5W30 Potencia Total 1 L
Aceite para transmisión ATF 946 ml
Alternador reconstruido Tsuru III 92-17
Amortiguador delantero Jetta A4 98-10
Amortiguador trasero Jetta A4 98-10
Amortiguador delantero Sentra 10-16
Anticongelante rosa 4 L
Balata delantera Frenomex Tsuru III 92-17
Balata trasera Frenomex Tsuru III 92-17
Balata delantera Frenomex CR-V 07-11
Balata delantera Frenomex Jetta A4 98-10
Balata delantera Kaizen Sentra 10-16
Balero de rueda delantera Chevy 94-12
Banda de tiempo Chevy 94-12
Banda de accesorios Tsuru III 92-17
Batería 12 V L-22-450
Bomba de agua Chevy 94-12
Bomba de gasolina Tsuru III 92-17
Bomba de frenos Ranger 98-04
Bujía de níquel Tsuru III 92-17
Bujía de platino Corolla 09-13
Buje de horquilla Sentra 10-16
Cables para bujía Chevy 94-12
Calavera trasera derecha Aveo 08-17
Calavera trasera izquierda Aveo 08-17
Chicote de clutch Tsuru III 92-17
Disco de freno delantero Sentra 10-16
Faro delantero derecho Jetta A4 98-10
Faro delantero izquierdo Jetta A4 98-10
Faro delantero izquierdo Tsuru III 92-17
Filtro de aceite Precisa Sentra 10-16
Filtro de aceite Precisa Tsuru III 92-17
Filtro de aceite Precisa Sentra 01-06
Filtro de aire Precisa CR-V 07-11
Filtro de aire Precisa Sentra 10-16
Filtro de gasolina Precisa Chevy 94-12
Foco H4 60/55 W
Horquilla completa Aveo 08-17
Junta de cabeza Tsuru III 92-17
Kit de clutch Ranger 98-04
Limpiaparabrisas 18"
Líquido de frenos DOT 4 350 ml
Marcha reconstruida Chevy 94-12
Maza trasera Aveo 08-17
Refrigerante verde 1 L
Rótula inferior Corolla 09-13
Sensor de oxígeno Jetta A4 98-10
Soporte de motor Tsuru III 92-17
Tapón de gasolina universal
Terminal de dirección Ranger 98-04
Termostato Focus 00-11
Tornillo estabilizador Corolla 09-13`

/** What people type or say, and the product that they mean. */
const BUSQUEDAS = `
pastillas freno tsuru = Balata (delantera|trasera) .*Tsuru
papel de baño = Papel higiénico
jabon de trastes = Lavatrastes
jabon polvo = Detergente en polvo
papitas = Papas
leche lata = Leche (evaporada|condensada)
azucar kilo = Azúcar .* 1 kg
cafe de oya = Café de olla
galletas saladas chicas = Galletas saladas .* chico
filtro aceite sentra 2012 = Filtro de aceite .* Sentra 10-16
sal molinito = ^Sal .*Molinito
codo pvc 1/2 = Codo de PVC .* 1/2"$
taquete 1/4 = Taquete .* 1/4"
llave de paso 1/2 forza = Llave de paso Forza 1/2"
asucar 1kg = Azúcar .* 1 kg
valbula esfera 1" = Válvula de esfera .* 1"
balata del tsuru 98 = Balata .* Tsuru
codo 90 pvc media = Codo de PVC .* 1/2"$
faro izq jetta = Faro delantero izquierdo Jetta
crv balata = Balata .* CR-V
broca 10 mm = Broca .* 3/8"
arroz 1 kilo = Arroz .* 1 kg
aceite 1 litro = Aceite .* 1 L
arroz 1000 g = Arroz .* 1 kg
arroz kilo = Arroz .* 1 kg
refresco .6 l = Refresco .* 600 ml
frijol medio kilo = Frijol negro .* 500 g
cola 600 = Refresco de cola .* 600 ml
refresco cola 2 litros = Refresco de cola .* 2 L
detergente = Detergente
jamon = Jamón
huevo cartera = Huevo blanco cartera
shampu = Shampoo
yogurt fresa = Yogur
catsup = Salsa cátsup
ketchup = Salsa cátsup
salsa botella = Salsa picante
sopa de fideo = Pasta para sopa fideo
pasta dental = Crema dental
pilas doble a = Pilas alcalinas AA c
cerveza = ^$
bateria carro = Batería
acumulador = Batería
perico 10 = Llave ajustable 10"
llave perica = Llave ajustable
pulidora = Esmeriladora
disco corte 4 1/2 = Disco de corte para metal 4 1/2"
clavo 3 pulgadas = Clavo .* 3"
cable 12 = CABLE THW CAL 12
cable calibre 14 = CABLE THW CAL 14
foco led 9w = Foco LED 9 W
pintura blanca cubeta = Pintura vinílica blanca 19 L
tornilo hexagonal 3/8 = Tornillo hexagonal .* 3/8"
tubo pvc 1/2 = Tubo hidráulico de PVC 1/2"
cinta teflon = Cinta de teflón
desarmador cruz = Desarmador de cruz
apagador = Apagador
correa de tiempo chevy = Banda de tiempo Chevy
rodamiento chevy = Balero .* Chevy
filtro aire crv = Filtro de aire .* CR-V
amortiguador jetta 2005 = Amortiguador .* Jetta
aceite 20w50 = Aceite de motor 20W50
`
  .trim()
  .split('\n')

/** Written before anybody looked at what they find. */
const NUEVAS = `
leche deslactosada litro = Leche deslactosada
atun agua = Atún en agua
servilletas = Servilletas
papel sanitario = Papel higiénico
jabon para ropa = (Jabón de barra para ropa|Detergente líquido para ropa)
jabon barra = Jabón de barra
suavizante ropa = Suavizante
cloro = Cloro
limpiador pino = Limpiador de pino
chicharrones = Chicharrón
cacahuates = Cacahuate
galletas de maria = Galletas marías
cafe 200 = Café soluble .* 200 g
lata de elote = Elote dorado
frijoles de lata = Frijoles refritos
azucar morena = Azúcar (mascabado|estándar)
sal = ^Sal 
agua de garrafon = GARRAFON
agua 600 = Agua mineral .* 600 ml
pan caja grande = Pan de caja blanco grande
rastrillos = Rastrillo
pañales = Pañal
toallas femeninas = Toalla femenina
veladoras = Veladora
queso oaxaca = Queso oaxaca
chocolate de taza = Chocolate de mesa
brocha 2" = Brocha .* 2"
metro = (Cinta métrica|Flexómetro)
flexometro = Flexómetro
pegamento pvc = Cemento para PVC
bulto de cemento = Cemento gris
llave nariz lavabo = Llave para lavabo
manguera jardin = Manguera de jardín
tuerca 3/8 = Tuerca hexagonal 3/8"
foco h4 = Foco H4
anticongelante galon = Anticongelante
liquido frenos = Líquido de frenos
bujias tsuru = Bujía .* Tsuru
plumas limpiaparabrisas = Limpiaparabrisas
calavera izquierda aveo = Calavera trasera izquierda Aveo
`
  .trim()
  .split('\n')

/**
 * The place of a line gives the article its data: the third one, at index 2, gets number 3, SKU
 * "A-1002" and a stock of 14 % 5 = 4. Stock runs 0, 2, 4, 1, 3 and starts again, so one product in
 * five has none. A line put in the middle changes all three values for those below it, so a result
 * that moves after such an edit need not come from the new name. Without the trim, the line break
 * behind the opening backtick would make a first article with an empty name.
 */
const articulos = CATALOGO.trim()
  .split('\n')
  .map((nombre, i) =>
    leerArticuloJson({ idArticulo: i + 1, nombre, sku: `A-${1000 + i}`, stock: (i * 7) % 5 }),
  )
/**
 * Made directly, without the registry, a till or a cloud: the articles are handed over with each
 * query. Both lists share this index and the same array of articles, and no synonyms are taught
 * here, so what is found rests on the search's own rules and words. Whole codes aren't looked up
 * either, since hallarEntero and buscarEscrito have no part in it.
 */
const indice = new IndiceBusqueda()

// The lists are judged apart, so that good results in one can't make up for bad ones in the other.
// The first has 62 queries and the second 40; the label in front of each goes into the name of its
// test.
it.each([
  ['of the trial', BUSQUEDAS],
  ['new', NUEVAS],
])('finds what people mean among the first three: %s', (_caso, busquedas) => {
  // A hit gives an empty array and a miss gives one line of text, and flatMap flattens both away,
  // so the length of fallidas is the number of misses and its content is the report.
  const fallidas = busquedas.flatMap(linea => {
    // The separator is an equals sign with a space on either side. A line without it leaves the
    // expectation empty, and an empty expression fits any name. Spaces behind the expectation
    // count: "^Sal " ends in one, which keeps "Salsa" and "Salchicha" from passing for salt, so an
    // editor that strips the ends of lines would loosen that query. Only the two ends of the whole
    // list are trimmed.
    const [consulta = '', esperado = ''] = linea.split(' = ')
    // Three places are what counts: a product in fourth place is a miss, while first and third are
    // worth the same. For "arroz kilo" it is enough that one of the three names is rice with "1
    // kg" in it, whatever the other two are.
    const primeros = indice
      .buscar(articulos, consulta)
      .articulos.slice(0, 3)
      .map(({ nombre }) => nombre)
    // "^$" means that nothing should be found, as for "cerveza", which this shop doesn't sell. It
    // needs its own branch because some() is false for an empty list and would count the right
    // answer as a miss. Other expectations are tested against each name as it is written, with
    // capitals and accents: "GARRAFON" has to be in capitals here, though the query isn't.
    const halla = esperado === '^$' ? primeros.length === 0 : primeros.some(n => new RegExp(esperado).test(n))
    // Shows the query with what came instead, best first; nothing behind the arrow means that the
    // search came back empty.
    return halla ? [] : `${consulta} → ${primeros.join(', ')}`
  })
  // One miss in ten is allowed: 6 of 62 is 0.097 and passes, 7 is 0.113 and fails; of the 40 new
  // ones 4 pass, as the limit itself is still good, and 5 fail. The report is the message of the
  // expectation, so it shows only when the limit is passed; to see the misses of a run that
  // passes, lower the limit for a moment. Adding queries that are easily found also makes room for
  // more misses.
  expect(fallidas.length / busquedas.length, fallidas.join('\n')).toBeLessThanOrEqual(0.1)
})
