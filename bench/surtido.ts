/** What a shop on a Mexican corner has on its shelves. The makers are invented. */

export interface Ramo {
  /**
   * A category is only clear together with its department: 'Eléctrico' stands under both
   * 'Ferretería' and 'Refacciones', with other products in each. Code that groups by category
   * alone would mix cables' tubes with car lamps.
   */
  departamento: string
  /** Category, then "name|price|SAT key" of its products. */
  productos: Record<string, readonly string[]>
  /**
   * These belong to the whole branch and not to one category, so nothing here says which of them
   * makes tools and which makes screws. No name stands in two branches, so a make also tells the
   * department.
   */
  marcas: readonly string[]
  /** Sizes with their share of the price; a product comes in all of them. */
  presentaciones: Readonly<Record<string, number>>
  /**
   * One unit serves the whole branch. Sizes such as '1 kg' or 'caja con 12' are therefore only
   * names with a share of the price; they do not turn the product into one that is sold by weight
   * or by the box.
   */
  unidad: string
}

/** Names divided by commas, over any number of lines. */
const lista = (texto: string) => texto.split(',').map(nombre => nombre.trim().replace(/\s+/g, ' '))

/**
 * Used only for the sizes of the car parts, where each model meets each range of years: 44 models
 * and 8 ranges give 352 sizes. As every one of the 40 car parts comes in all sizes, that makes
 * 14,080 combinations before any make is chosen, and one more model adds 320. A model written
 * twice would add none, because equal keys fall together in `Object.fromEntries`.
 */
const modelos = lista(`
  Tsuru III, Tsuru II, Sentra, Versa, March, Platina, Pick Up D21, Frontier, Chevy, Corsa, Aveo, Spark,
  Matiz, Silverado, S10, Astra, Jetta A4, Jetta Clásico, Pointer, Gol, Sedán, Polo, Vento, Fiesta, Ikon,
  Ka, Focus, Ranger, Lobo, Courier, Attitude, Atos, Neón, Stratus, Ram 1500, Corolla, Hilux, Tacoma,
  Yaris, Civic, City, CR-V, Mazda 3, Swift
`)
/**
 * The ranges overlap, as '89-96' and '92-17' do, so a year does not point to a single size. There
 * are eight of them while the share of the price repeats after seven, so for the same model the
 * first and the last range cost the same.
 */
const anios = lista('89-96, 92-17, 98-04, 04-12, 07-14, 10-16, 12-19, 16-22')

/**
 * Worked out when the module loads, so `lista`, `modelos` and `anios` must stand above it. A comma
 * always ends an entry, even inside a price, which is why decimals have a point, as in '1.5'; a
 * comma after the last entry would add an empty one. A line break within a name becomes one space,
 * so 'Frijol' and 'peruano' on two lines stay together. The share multiplies the written price:
 * rice at 32 comes to 12.8 for '250 g' and 336 for 'caja con 12'. For car parts the share runs
 * from 0.8 to 1.4, and model 3 with range 6 gets 1.0.
 */
export const ramos: readonly Ramo[] = [
  {
    departamento: 'Abarrotes',
    unidad: 'PIEZA',
    marcas: lista(`
      San Lázaro, Doña Lupe, El Molinito, La Parcela, Campo Verde, Don Chuy, Tres Ríos, La Norteña, Del
      Patio, Mi Ranchito, Sol de Mayo, La Estación
    `),
    presentaciones: {
      'chico 200 g': 0.3,
      '250 g': 0.4,
      '500 g': 0.6,
      '1 kg': 1,
      '2 kg': 1.9,
      'caja con 12': 10.5,
    },
    productos: {
      Despensa: lista(`
        Arroz súper extra|32|50221101, Frijol negro|38|50401900, Frijol pinto|36|50401900, Frijol
        peruano|45|50401900, Lenteja|34|50401900, Garbanzo|42|50401900, Azúcar estándar|28|50161509,
        Azúcar refinada|33|50161509, Sal de mesa|14|50171551, Harina de maíz|22|50221302, Harina de
        trigo|24|50221301, Avena en hojuelas|35|50221200, Sopa de fideo|9|50192901, Sopa de
        codito|9|50192901, Aceite vegetal|44|50151513, Atún en agua|21|50121539, Sardina en
        tomate|34|50121539, Chile jalapeño en rajas|23|50171832, Chiles chipotles|25|50171832, Puré de
        tomate|11|50171830, Mayonesa con limón|41|50171832, Salsa cátsup|29|50171830, Café
        soluble|78|50201706, Café de olla molido|92|50201706, Mole poblano|56|50171830, Leche
        condensada|27|50131702, Leche evaporada|22|50131702, Mermelada de fresa|38|50192401, Miel de
        abeja|95|50161814, Tostadas horneadas|26|50181900, Totopos con sal|24|50192100
      `),
      Botanas: lista(`
        Papas fritas con sal|18|50192109, Papas adobadas|18|50192109, Cacahuate japonés|16|50101716,
        Cacahuate enchilado|16|50101716, Pepita tostada|22|50101716, Chicharrón de harina|12|50192100,
        Palomitas de mantequilla|15|50192100, Galletas marías|17|50181905, Galletas saladas|19|50181905,
        Galletas de chocolate|21|50181905, Mazapán de cacahuate|8|50161813, Paleta de
        tamarindo|6|50161813, Chocolate de mesa|48|50161511, Gomitas enchiladas|14|50161813
      `),
      Limpieza: lista(`
        Detergente en polvo|36|47131811, Detergente líquido para ropa|62|47131811, Suavizante de
        telas|39|47131811, Cloro concentrado|24|47131807, Limpiador multiusos lavanda|28|47131801,
        Limpiador de pino|31|47131801, Jabón de barra para ropa|19|53131608, Jabón de tocador|17|53131608,
        Lavatrastes líquido limón|33|47131810, Papel higiénico doble hoja|38|14111704, Servilletas
        blancas|21|14111705, Toallas de cocina|27|14111703, Bolsa para basura negra|35|47121701, Fibra
        verde para trastes|9|47131502, Insecticida en aerosol|68|10191509
      `),
      Bebidas: lista(`
        Refresco de cola|19|50202306, Refresco de toronja|17|50202306, Refresco de manzana|17|50202306,
        Agua mineral|16|50202301, Agua purificada|12|50202301, Jugo de naranja|24|50202304, Néctar de
        mango|15|50202304, Bebida hidratante de lima|23|50202306, Agua fresca de jamaica en
        polvo|6|50202311
      `),
    },
  },
  {
    departamento: 'Ferretería',
    unidad: 'PIEZA',
    marcas: lista(`
      Aceros del Norte, Tepeyac, Forza, Maestro Obras, El Yunque, Rinoceronte, Titán MX, Dos Hermanos,
      Herramax, La Fragua
    `),
    presentaciones: {
      '1/4"': 0.5,
      '3/8"': 0.6,
      '1/2"': 0.7,
      '3/4"': 0.85,
      '1"': 1,
      '1 1/4"': 1.2,
      '1 1/2"': 1.4,
      '2"': 1.8,
      '2 1/2"': 2.3,
      '3"': 2.9,
      '4"': 3.8,
    },
    productos: {
      Plomería: lista(`
        Codo de PVC 90°|9|40172800, Codo de cobre 90°|24|40172800, Tee de PVC|12|40172808, Tee de
        cobre|32|40172808, Cople galvanizado|18|40172600, Niple galvanizado|16|40172900, Llave de
        paso|145|40141600, Válvula de esfera|168|40141602, Tubo hidráulico de CPVC 3 m|86|40171500, Tubo
        de cobre tipo M 6 m|690|40171500, Reducción bushing de PVC|8|40172700, Cinta de teflón|7|31201500,
        Manguera flexible para lavabo|62|40142000, Coladera de bronce|230|40142600, Abrazadera sin
        fin|11|31162906
      `),
      Tornillería: lista(`
        Tornillo para madera|1.5|31161500, Tornillo hexagonal grado 5|6|31161500, Pija para
        lámina|1.2|31161500, Pija punta de broca|1.8|31161500, Tuerca hexagonal|1.1|31161700, Rondana
        plana|0.8|31161800, Rondana de presión|0.9|31161800, Taquete de plástico|0.7|31162100, Taquete
        expansivo|9|31162100, Clavo estándar con cabeza|52|31162000, Clavo para concreto|74|31162000,
        Remache de aluminio|0.9|31162200, Armella abierta|4|31162800, Varilla roscada 1 m|48|31161600
      `),
      Herramienta: lista(`
        Broca para concreto|39|27112800, Broca para metal HSS|34|27112800, Broca para madera|29|27112800,
        Cincel corta frío|86|27111500, Llave combinada|78|27111700, Dado para matraca|52|27111700, Disco
        de corte para metal|36|23153400, Disco de desbaste|48|23153400, Formón con mango|115|27111500,
        Brocha de cerda natural|32|31211900, Espátula flexible|44|27112200, Sierra copa
        bimetálica|138|27112800
      `),
      Eléctrico: lista(`
        Tubo conduit pared delgada 3 m|92|39131700, Conector para tubo conduit|7|39131700, Contratuerca y
        monitor|6|39131700, Codo conduit|14|39131700, Abrazadera de uña|3|39131700, Chalupa
        galvanizada|15|39121300, Termofit negro 1 m|12|26121600, Poliducto naranja 50 m|390|39131700
      `),
    },
  },
  {
    departamento: 'Refacciones',
    unidad: 'PIEZA',
    marcas: lista(`
      Autorefa, Motriz, Frenomex, Kaizen Parts, Ruta 57, Bajío Automotriz, Potencia Total, Giro Libre,
      Norteck, Precisa
    `),
    presentaciones: Object.fromEntries(
      modelos.flatMap((modelo, i) => anios.map((anio, j) => [`${modelo} ${anio}`, 0.8 + ((i + j) % 7) / 10])),
    ),
    productos: {
      Frenos: lista(`
        Balata delantera|320|25171700, Balata trasera|290|25171700, Disco de freno delantero|640|25171700,
        Tambor trasero|580|25171700, Cilindro de rueda|165|25171700, Bomba de frenos|890|25171700,
        Manguera de freno|140|25171700
      `),
      Motor: lista(`
        Filtro de aceite|85|40161504, Filtro de aire|130|40161505, Filtro de gasolina|110|40161513, Bujía
        de níquel|48|26101700, Cables para bujía|290|26101700, Banda de tiempo|310|26111800, Banda de
        accesorios|195|26111800, Bomba de agua|540|25173900, Termostato|150|25173900, Junta de
        cabeza|420|31180000, Soporte de motor|360|25174400, Tapa de distribuidor|175|26101700
      `),
      Suspensión: lista(`
        Amortiguador delantero|780|25172100, Amortiguador trasero|690|25172100, Rótula
        inferior|260|25172100, Terminal de dirección|210|25174600, Horquilla completa|720|25172100, Buje
        de horquilla|65|25172100, Tornillo estabilizador|95|25172100, Balero de rueda
        delantera|380|31171500, Maza trasera|650|31171500
      `),
      Eléctrico: lista(`
        Alternador reconstruido|1850|26101200, Marcha reconstruida|1490|26101200, Faro delantero
        derecho|890|25172900, Faro delantero izquierdo|890|25172900, Calavera trasera|540|25172900, Switch
        de encendido|270|39122200, Sensor de oxígeno|680|41111900, Foco H4|65|39101600, Relevador de
        bomba|120|39122300
      `),
      Clutch: lista(`
        Kit de clutch|1680|25173800, Chicote de clutch|185|25173800, Collarín hidráulico|590|25173800
      `),
    },
  },
]

/**
 * With the 34 entries of `apellidos` these 30 give 1,020 pairs, or 34,680 with two surnames, so
 * among thousands of customers a first name with one surname must repeat and cannot serve as a
 * key. Some begin with an accented letter: a plain comparison of strings puts 'Íñigo' after
 * 'Yolanda', a Spanish one puts it among the names with I.
 */
export const nombresPila = lista(`
  María, Guadalupe, José, Juan, Luis, Ana, Rosa, Carlos, Miguel, Leticia, Jesús, Verónica, Francisco,
  Alejandra, Jorge, Silvia, Ramón, Patricia, Héctor, Yolanda, Raúl, Adriana, Óscar, Martha, Arturo, Elena,
  Gerardo, Norma, Íñigo, Beatriz
`)
/**
 * Accents and the ñ are part of the entries, so a search for 'Nunez' or 'Zuniga' finds nothing
 * here unless both sides are first stripped of their marks. Several differ only in their ending,
 * such as 'Moreno' and 'Morales', and share their first letters while somebody types.
 */
export const apellidos = lista(`
  Hernández, García, Martínez, López, González, Pérez, Rodríguez, Sánchez, Ramírez, Cruz, Flores, Gómez,
  Morales, Vázquez, Reyes, Jiménez, Torres, Díaz, Gutiérrez, Ruiz, Mendoza, Aguilar, Ortiz, Castillo,
  Moreno, Romero, Álvarez, Rivera, Chávez, Ramos, Núñez, Peña, Ibarra, Zúñiga
`)
/**
 * Kinds of business, not whole names, so an entry needs something beside it to tell two customers
 * apart. 'Abarrotes' and 'Ferretería' are spelled like departments in `ramos`, but nothing
 * connects the two lists.
 */
export const negocios = lista(`
  Taller, Abarrotes, Ferretería, Refaccionaria, Constructora, Fonda, Servicio, Escuela
`)
/**
 * Streets without a house number. '5 de Mayo' stays one entry because only commas divide the text,
 * and it begins with a digit, so the first number in an address built from it need not be that of
 * the house.
 */
export const calles = lista(`
  Hidalgo, Juárez, Morelos, 5 de Mayo, Reforma, Allende, Zaragoza, Insurgentes, Pípila
`)
