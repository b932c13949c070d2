import { observable, runInAction } from 'mobx'
import { distanciaEdicion, raizDe } from '#business/article/textosBusqueda'
import { NOMBRES_DE_PIEZAS } from '#features/autoparts/textos'
import { terminosDeConsulta } from './leerPalabras'

/** A word, and others that it also finds. */
const TAMBIEN = `
camara: cctv domo ptz
domo: camara cctv
radio: walkie intercom
intercom: radio walkie
microfono: audifono diadema
guarda: registro caja conexion electrica
guardar: registro caja conexion electrica
cable: registro caja conexion electrica
cableado: registro caja conexion electrica
registro: caja conexion electrica cables
caja: registro conexion electrica cables
stilson: plomero
pija: tornillo autorroscante
taquete: anclaje expansion
cople: copla union conector
poliducto: manguera corrugado conduit
chalupa: caja registro
rotomartillo: taladro percutor`

/** What has several names, whichever of them stands on the shelf and which is asked for. */
const MISMA_COSA = `
papel higienico, papel de baño, papel sanitario, rollo de baño
lavatrastes, jabon de trastes, jabon lavatrastes
detergente en polvo, jabon en polvo
detergente, jabon para ropa
jabon de tocador, jabon de baño, jabon de manos
suavizante, suavizante de ropa
limpiador, limpiapisos
fibra, estropajo
trapeador, mechudo, mopa
franela, trapo, jerga
toalla femenina, toalla sanitaria
crema dental, pasta dental, pasta de dientes
rastrillo, rasuradora, navaja de rasurar
cerillos, fosforos
veladora, vela
papas fritas, papitas, papas de bolsa
cacahuate, mani
leche evaporada, leche de lata
leche condensada, leche de lata
yogur, yogurt
catsup, ketchup
azucar mascabado, azucar morena
pan de caja, pan de molde
caldo de pollo, consome de pollo
chocolate de mesa, chocolate de taza
refresco, soda, gaseosa
cerveza, chela, cheve
croquetas, alimento para perro, comida para perro
croquetas, alimento para gato, comida para gato
agua purificada, agua embotellada, agua natural
jitomate, tomate
elote, maiz
chicharo, guisante
durazno, melocoton
platano, banana
manos libres, audifono, diadema, headset, handsfree
grabadora, nvr, dvr
llave ajustable, perico, perica
llave de nariz, llave de jardin
thinner, tiner, adelgazador, solvente
esmeriladora, miniesmeriladora, esmeril, pulidora, amoladora
cinta de teflon, teflon, cinta selladora, ptfe
tablaroca, panel de yeso, durock
cinta metrica, flexometro, metro
cinta de aislar, cinta aislante
apagador, interruptor, switch
contacto, enchufe, tomacorriente
socket, soquet, portalampara
foco, bombilla
desarmador, destornillador
pinza, alicate
rondana, arandela, huasa
taquete, taco, tarugo
cerradura, chapa
regadera, ducha
coladera, resumidero
cespol, sifon
sanitario, inodoro, excusado, wc, taza de baño
cemento para pvc, pegamento para pvc
metal, fierro, hierro
pintura vinilica, pintura de agua
pintura de esmalte, pintura de aceite
llanta, neumatico
balata, pastilla de freno
balata, zapata
disco de freno, rotor de freno
limpiaparabrisas, pluma limpiaparabrisas, limpiador de parabrisas
limpiaparabrisas, limpiador
fascia, facia, defensa, parachoques, bumper
mofle, silenciador, escape
cofre, capo, capot
faro, foco delantero, farola
motoventilador, ventilador, abanico
filtro de cabina, filtro de polen, filtro antipolen, filtro de habitaculo
banda de tiempo, banda de distribucion, correa de distribucion
chicote de acelerador, cable de acelerador
chicote de freno, cable de freno
chicote de clutch, cable de clutch, cable de embrague
sensor de oxigeno, sonda lambda, sonda de oxigeno
valvula iac, valvula de marcha minima, valvula de ralenti
buje de horquilla, hule de horquilla, goma de horquilla
espiga homocinetica, junta homocinetica
superior, arriba
inferior, abajo
izquierdo, lado chofer, lado piloto, chofer, piloto
derecho, lado copiloto, lado pasajero, copiloto
cubeta, 19 l
galon, 4 l
pastilla termomagnetica, interruptor termomagnetico, breaker, termico
recarga, saldo, tiempo aire
cubeta, balde
media, 1/2
cuarto, 1/4
octavo, 1/8`

const enLineas = (texto: string) => texto.trim().split('\n')
const raices = (texto: string) => terminosDeConsulta(texto).map(({ clave }) => raizDe(clave))

/** Of each thing its names, and of each name its words. */
const cosas = [...enLineas(MISMA_COSA).map(linea => linea.split(', ')), ...NOMBRES_DE_PIEZAS].map(nombres =>
  nombres.map(raices),
)

type Nombre = readonly string[]

/** Names that stand for one another. */
class Equivalentes {
  /** Single words, by their roots. */
  readonly deUnaPalabra = new Map<string, Set<string>>()
  /** By its first word, each name with what stands for it; word by word is known already. */
  readonly porPrimera = new Map<string, { nombre: Nombre; otros: readonly Nombre[] }[]>()

  constructor(lista: readonly (readonly Nombre[])[]) {
    for (const nombres of lista) {
      const cortos = nombres.flatMap(palabras => (palabras.length === 1 ? palabras : []))
      for (const corto of cortos) this.anotar(corto, cortos)
      for (const nombre of nombres) this.anotarNombre(nombre, nombres)
    }
  }

  anotar(raiz: string, otras: readonly string[]) {
    const conocidas = this.deUnaPalabra.get(raiz) ?? new Set()
    for (const otra of otras) if (otra !== raiz) conocidas.add(otra)
    this.deUnaPalabra.set(raiz, conocidas)
  }

  private anotarNombre(nombre: Nombre, nombres: readonly Nombre[]) {
    const otros = nombres.filter(otro => otro !== nombre && otro.length + nombre.length > 2)
    const [primera = ''] = nombre
    if (otros.length > 0)
      this.porPrimera.set(primera, [...(this.porPrimera.get(primera) ?? []), { nombre, otros }])
  }
}

const deSiempre = new Equivalentes(cosas)
for (const linea of enLineas(TAMBIEN)) {
  const [palabra = '', otras = ''] = linea.split(': ')
  deSiempre.anotar(raizDe(palabra), otras.split(' ').map(raizDe))
}

/** What this business calls its goods besides. */
const aprendidos = observable.box(new Equivalentes([]), { deep: false })

/** Changes whenever others are learnt: what was found before them holds no longer. */
export const sinonimosAprendidos = (): object => aprendidos.get()

/** Each line holds names of the same thing. */
export function aprenderSinonimos(lineas: readonly (readonly string[])[]): void {
  const leidas = lineas.map(nombres => nombres.map(raices).filter(nombre => nombre.length > 0))
  runInAction(() => aprendidos.set(new Equivalentes(leidas)))
}

/** Single words for the same, by their roots. */
export const sinonimosDe = (raiz: string): readonly string[] => [
  ...(deSiempre.deUnaPalabra.get(raiz) ?? []),
  ...(aprendidos.get().deUnaPalabra.get(raiz) ?? []),
]

/** What a name that was typed with a slip stands for: "desarmdor" is a "destornillador", too. */
export function sinonimosDeParecidas(raiz: string): readonly string[] {
  const maximo = raiz.length >= 8 ? 2 : 1
  return [deSiempre, aprendidos.get()].flatMap(({ deUnaPalabra }) =>
    [...deUnaPalabra].flatMap(([otra, suyas]) =>
      otra !== raiz && Math.abs(otra.length - raiz.length) <= maximo && distanciaEdicion(raiz, otra) <= maximo
        ? [...suyas]
        : [],
    ),
  )
}

/** The same search in other words, where several stand for one or for several: "papel de baño", "papel higiénico". */
export function otrasFormas(terminos: readonly string[]): string[][] {
  const pedidas = terminos.map(raizDe)
  return pedidas.flatMap((pedida, i) =>
    [deSiempre, aprendidos.get()]
      .flatMap(({ porPrimera }) => porPrimera.get(pedida) ?? [])
      .filter(({ nombre }) => nombre.every((palabra, j) => palabra === pedidas[i + j]))
      .flatMap(({ nombre, otros }) => otros.map(otro => terminos.toSpliced(i, nombre.length, ...otro))),
  )
}
