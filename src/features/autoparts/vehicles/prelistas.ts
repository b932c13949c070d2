/*
 * Keeps a built-in list of vehicles for each segment as plain text, one vehicle to a line, and
 * turns it into catalogue records on request. prelistaDe takes the text of one segment, trims the
 * line break at its start, and hands line after line to `leer`, which cuts it into fields. The
 * segment is not written in the lines but comes from the key they stand under. Nothing is cached
 * or stored here: each call reads the text again and returns new objects, so two results are to be
 * compared by idUuid and not by identity.
 */
import { idDeVehiculoSugerido } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import type { Segmento } from './segmentos'

/** Common vehicles in Mexico, so that nobody begins with an empty list: name here, make, model, years, engine, version. */
const LISTAS: Readonly<Record<Segmento, string>> = {
  auto_camioneta: `
sem-veh-nissan-versa-n17 | NISSAN | VERSA | 2012-2019 | 1.6L HR16DE | SENSE / ADVANCE
sem-veh-nissan-versa-n18 | NISSAN | VERSA | 2020-2026 | 1.6L HR16DE | NUEVA GENERACION
sem-veh-nissan-march-k13 | NISSAN | MARCH | 2012-2026 | 1.6L HR16DE
sem-veh-nissan-sentra-b17 | NISSAN | SENTRA | 2013-2019 | 1.8L MRA8DE
sem-veh-nissan-sentra-b18 | NISSAN | SENTRA | 2020-2026 | 2.0L MR20DD
sem-veh-nissan-np300-d23-gas | NISSAN | NP300 FRONTIER | 2016-2026 | 2.5L QR25DE GAS
sem-veh-nissan-urvan-nv350 | NISSAN | URVAN NV350 | 2014-2026 | 2.5L QR25DE / YD25 DIESEL
sem-veh-nissan-kicks | NISSAN | KICKS | 2017-2026 | 1.6L HR16DE
sem-veh-nissan-xtrail | NISSAN | X-TRAIL | 2015-2026 | 2.5L QR25DE / E-POWER
sem-veh-chevrolet-aveo-ng | CHEVROLET | AVEO | 2018-2023 | 1.5L DOHC | NUEVA GENERACION
sem-veh-chevrolet-spark-m300 | CHEVROLET | SPARK / BEAT | 2011-2021 | 1.2L DOHC
sem-veh-chevrolet-onix | CHEVROLET | ONIX | 2021-2026 | 1.0L TURBO / 1.3L
sem-veh-chevrolet-tracker | CHEVROLET | TRACKER | 2021-2026 | 1.2L TURBO
sem-veh-chevrolet-cavalier | CHEVROLET | CAVALIER | 2019-2026 | 1.5L DOHC
sem-veh-chevrolet-silverado-1500 | CHEVROLET | SILVERADO / CHEYENNE | 2019-2026 | 5.3L V8 / 2.7L TURBO
sem-veh-vw-jetta-mk6 | VOLKSWAGEN | JETTA MK6 | 2011-2018 | 2.5L 5 CIL / 2.0L
sem-veh-vw-jetta-mk7 | VOLKSWAGEN | JETTA MK7 | 2019-2026 | 1.4L TSI
sem-veh-vw-vento | VOLKSWAGEN | VENTO | 2014-2022 | 1.6L MPI 16V
sem-veh-vw-virtus | VOLKSWAGEN | VIRTUS | 2023-2026 | 1.6L MSI / 1.0L TSI
sem-veh-vw-gol-saveiro | VOLKSWAGEN | GOL / SAVEIRO | 2009-2023 | 1.6L 8V
sem-veh-vw-t-cross | VOLKSWAGEN | T-CROSS | 2019-2026 | 1.6L MSI / 1.0L TSI
sem-veh-vw-teramont | VOLKSWAGEN | TERAMONT / ATLAS | 2018-2026 | 2.0L TSI / 3.6L VR6
sem-veh-toyota-hilux-27 | TOYOTA | HILUX | 2016-2026 | 2.7L 2TR-FE GAS / 2.8L DIESEL
sem-veh-toyota-corolla-e210 | TOYOTA | COROLLA | 2020-2026 | 1.8L 2ZR-FXE HYBRID / 2.0L
sem-veh-toyota-corolla | TOYOTA | COROLLA | 2014-2019 | 1.8L 2ZR-FE
sem-veh-toyota-rav4 | TOYOTA | RAV4 | 2019-2026 | 2.5L A25A-FKS / HYBRID
sem-veh-toyota-yaris | TOYOTA | YARIS / YARIS R | 2018-2026 | 1.5L 2NR-FE
sem-veh-honda-civic | HONDA | CIVIC | 2016-2021 | 1.5L TURBO / 2.0L I-VTEC
sem-veh-honda-civic-11 | HONDA | CIVIC | 2022-2026 | 2.0L I-MMD HYBRID
sem-veh-honda-crv | HONDA | CR-V | 2017-2022 | 1.5L TURBO
sem-veh-honda-crv-6 | HONDA | CR-V | 2023-2026 | 2.0L HYBRID
sem-veh-honda-city | HONDA | CITY | 2014-2026 | 1.5L I-VTEC
sem-veh-mazda-3 | MAZDA | MAZDA 3 | 2014-2018 | 2.0L / 2.5L SKYACTIV-G
sem-veh-mazda-3-bp | MAZDA | MAZDA 3 | 2019-2026 | 2.0L / 2.5L SKYACTIV-G
sem-veh-mazda-cx5 | MAZDA | CX-5 | 2017-2026 | 2.0L / 2.5L SKYACTIV-G
sem-veh-mazda-cx30 | MAZDA | CX-30 | 2020-2026 | 2.0L / 2.5L SKYACTIV-G
sem-veh-ford-ranger | FORD | RANGER | 2013-2023 | 2.5L GAS / 3.2L TDCI
sem-veh-ford-ranger-t6-2 | FORD | RANGER | 2024-2026 | 2.0L BITURBO DIESEL
sem-veh-ford-f150-lobo | FORD | F-150 / LOBO | 2015-2026 | 3.5L ECOBOOST / 5.0L V8
sem-veh-ford-ecosport | FORD | ECOSPORT | 2013-2022 | 1.5L / 2.0L
sem-veh-ford-territory | FORD | TERRITORY | 2021-2026 | 1.5L ECOBOOST
sem-veh-dodge-attitude | DODGE | ATTITUDE | 2015-2024 | 1.2L 3 CIL 3A92
sem-veh-kia-rio | KIA | RIO | 2017-2023 | 1.6L MPI
sem-veh-kia-forte | KIA | FORTE | 2019-2026 | 2.0L NU MPI
sem-veh-kia-seltos | KIA | SELTOS | 2020-2026 | 1.6L / 2.0L
sem-veh-kia-sportage | KIA | SPORTAGE | 2017-2026 | 2.0L / 2.4L / 1.6L TURBO
sem-veh-hyundai-grandi10 | HYUNDAI | GRAND I10 | 2015-2025 | 1.2L KAPPA
sem-veh-hyundai-accent | HYUNDAI | ACCENT | 2018-2026 | 1.6L GAMMA
sem-veh-hyundai-creta | HYUNDAI | CRETA | 2017-2026 | 1.6L / 2.0L
sem-veh-hyundai-tucson | HYUNDAI | TUCSON | 2016-2026 | 2.0L / 1.6L TURBO
sem-veh-jeep-renegade | JEEP | RENEGADE | 2016-2026 | 1.8L E.TORQ / 1.3L TURBO
sem-veh-jeep-compass | JEEP | COMPASS | 2017-2026 | 2.4L TIGERSHARK / 1.3L TURBO
sem-veh-suzuki-swift | SUZUKI | SWIFT | 2018-2026 | 1.2L DUALJET
sem-veh-suzuki-vitara | SUZUKI | VITARA | 2016-2026 | 1.6L
sem-veh-mg-zs | MG | ZS | 2019-2026 | 1.5L
sem-veh-seat-ibiza | SEAT | IBIZA | 2018-2026 | 1.6L MPI
sem-veh-nissan-tsuru-b13-16 | NISSAN | TSURU III | 1992-2017 | 1.6L GA16DNE 16V | GS I / GS II
sem-veh-nissan-np300-d22 | NISSAN | NP300 | 2009-2015 | 2.4L KA24DE | ESTACAS / CHASIS
sem-veh-chevrolet-aveo-t250 | CHEVROLET | AVEO | 2008-2017 | 1.6L E-TEC II
sem-veh-chevrolet-chevy-c2 | CHEVROLET | CHEVY | 1994-2012 | 1.6L SOHC MPFI | POP / SWING / C2 / C3
sem-veh-chevrolet-tornado | CHEVROLET | TORNADO | 2004-2021 | 1.8L SOHC
sem-veh-chevrolet-silverado-53 | CHEVROLET | SILVERADO / CHEYENNE | 2007-2018 | 5.3L V8 VORTEC
sem-veh-vw-jetta-a4 | VOLKSWAGEN | JETTA A4 / CLASICO | 1999-2015 | 2.0L SOHC 8V
sem-veh-vw-sedan-vocho | VOLKSWAGEN | SEDAN VOCHO | 1973-2004 | 1.6L ENFRIADO POR AIRE
sem-veh-toyota-hiace | TOYOTA | HIACE | 2006-2019 | 2.7L 2TR-FE`,
  moto: `
sem-moto-italika-ft150 | ITALIKA | FT150 / FT150G | 2014-2026 | 150CC VARILLERO | TRABAJO
sem-moto-italika-dm200 | ITALIKA | DM200 / DM250 | 2015-2026 | 200CC / 250CC | DOBLE PROPOSITO
sem-moto-italika-ws150 | ITALIKA | WS150 / DS150 | 2014-2026 | 150CC GY6 AUTOMATICA | MOTONETA
sem-moto-italika-at110 | ITALIKA | AT110 / DT110 | 2013-2026 | 110CC SEMIAUTOMATICA
sem-moto-italika-250z | ITALIKA | 250Z | 2018-2026 | 250CC | SPORT
sem-moto-italika-vitalia-150 | ITALIKA | VITALIA 150 | 2016-2026 | 150CC AUTOMATICA
sem-moto-honda-cargo150 | HONDA | GL150 CARGO | 2014-2026 | 150CC OHC
sem-moto-honda-cgl125-tool | HONDA | CGL125 TOOL | 2010-2026 | 125CC OHV
sem-moto-honda-navi | HONDA | NAVI | 2016-2026 | 110CC
sem-moto-honda-cb190r | HONDA | CB190R | 2016-2026 | 184CC
sem-moto-honda-xr150l | HONDA | XR150L | 2014-2026 | 149CC
sem-moto-yamaha-ybr125 | YAMAHA | YBR125 / YB125 | 2010-2026 | 125CC SOHC
sem-moto-yamaha-fz25 | YAMAHA | FZ25 / FZ 2.0 | 2017-2026 | 249CC
sem-moto-yamaha-szrr | YAMAHA | SZ RR 150 | 2015-2024 | 149CC
sem-moto-bajaj-pulsar-ns200 | BAJAJ | PULSAR NS200 | 2014-2026 | 200CC TRIPLE BUJIA
sem-moto-bajaj-pulsar-ns160 | BAJAJ | PULSAR NS160 | 2017-2026 | 160CC
sem-moto-bajaj-boxer150 | BAJAJ | BOXER BM150 | 2015-2026 | 150CC 4T
sem-moto-bajaj-dominar400 | BAJAJ | DOMINAR 400 | 2017-2026 | 373CC
sem-moto-suzuki-gn125 | SUZUKI | GN125 / EN125 | 2008-2026 | 125CC SOHC
sem-moto-suzuki-gixxer150 | SUZUKI | GIXXER 150 | 2016-2026 | 155CC
sem-moto-vento-tornado250 | VENTO | TORNADO 250 | 2016-2026 | 250CC
sem-moto-vento-crossmax200 | VENTO | CROSSMAX 200 | 2017-2026 | 200CC
sem-moto-dinamo-carabela150 | DINAMO | CARABELA 150 | 2015-2026 | 150CC
sem-moto-dinamo-jetmax150 | DINAMO | JETMAX 150 | 2016-2026 | 150CC AUTOMATICA
sem-moto-motomel-skua150 | MOTOMEL | SKUA 150 | 2016-2026 | 150CC
sem-moto-kawasaki-versys300 | KAWASAKI | VERSYS-X 300 | 2017-2026 | 296CC`,
  pesado: `
sem-veh-kenworth-t680 | KENWORTH | T680 / T800 | 2010-2026 | CUMMINS ISX15 / X15 / PACCAR MX-13 | TRACTOCAMION
sem-veh-freightliner-cascadia | FREIGHTLINER | CASCADIA | 2010-2026 | DETROIT DD15 / CUMMINS X15 | TRACTOCAMION
sem-veh-freightliner-m2 | FREIGHTLINER | M2 106 | 2008-2026 | MERCEDES MBE900 / CUMMINS ISB 6.7 | RABON / TORTON
sem-veh-international-4300 | INTERNATIONAL | 4300 / DURASTAR | 2005-2024 | DT466 / MAXXFORCE DT / CUMMINS B6.7
sem-veh-isuzu-elf400 | ISUZU | ELF 300 / ELF 400 | 2009-2026 | 4HK1-TCN 5.2L TURBO DIESEL
sem-veh-hino-300 | HINO | SERIE 300 (616 / 716 / 816) | 2010-2026 | N04C 4.0L TURBO DIESEL
sem-veh-mercedes-sprinter | MERCEDES-BENZ | SPRINTER | 2011-2026 | OM651 2.1L CDI / OM654`,
}

/**
 * Reads the fields by position alone. The line of the March gives marca "NISSAN", modelo "MARCH",
 * anioDesde 2012, anioHasta 2026, motor "1.6L HR16DE" and an empty version. Each line must hold a
 * vehicle: only blanks around the whole list are trimmed, and an empty line between two others
 * would become a record without make or model and with the years 0 to 0.
 */
function leer(segmento: Segmento, linea: string): VehiculoCatalogo {
  // The separator is the bar with a blank on both sides, so slashes, hyphens and blanks within a
  // field stay: "SILVERADO / CHEYENNE" is one model. A field left out at the end becomes '' and
  // not undefined, which claveVehiculo would write into its key as the word "UNDEFINED" if the
  // engine were missing. Since position decides, a version can only follow an engine, and a
  // seventh field would be dropped without notice.
  const [nombre = '', marca = '', modelo = '', anios = '', motor = '', versionSubmodelo = ''] =
    linea.split(' | ')
  // "2012-2019" becomes the numbers 2012 and 2019, and enRango counts both ends as within. A model
  // of a single year has to be written twice, as "2015-2015": with "2015" alone the end would be
  // 0, and no year would lie in the range. The defaults only stand in for a missing part; a word
  // in place of a year gives NaN, which no comparison accepts either.
  const [anioDesde = 0, anioHasta = 0] = anios.split('-').map(Number)
  // The name in the first field is the identity of the vehicle, and the id is made from nothing
  // else. Make, model, years or engine of a line may be corrected and it remains the same vehicle,
  // whereas a changed name makes another one, which sales and parts that hold the earlier id do
  // not point to. Two lines must not share a name, or they would share the id.
  const idUuid = idDeVehiculoSugerido(nombre)
  // Each one starts out visible; ocultarVehiculo sets `oculto` on a copy that it saves to the
  // index, and never touches this list. The segment is passed through as given, so moving a line
  // to another list changes its segment but not its id.
  return { idUuid, segmento, marca, modelo, anioDesde, anioHasta, motor, versionSubmodelo, oculto: false }
}

/** The vehicles that the program knows of this kind; each has the same UUID on every till. */
export const prelistaDe = (segmento: Segmento): readonly VehiculoCatalogo[] =>
  LISTAS[segmento]
    .trim()
    .split('\n')
    .map(linea => leer(segmento, linea))
