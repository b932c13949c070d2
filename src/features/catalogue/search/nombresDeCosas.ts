/** What shops call their goods: each line tells what stands for one another. */

/** A word, and others that it also finds. */
export const TAMBIEN = `
camara: cctv domo ptz
domo: camara cctv
radio: walkie walkietalkie intercom
intercom: radio walkie walkietalkie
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
rotomartillo: taladro percutor sds
bieleta: terminal
mascota: perro gato
grande: familiar
familiar: grande`

/** What is mostly sold under a name of its own, though people also ask for its kind. Who asks for a "perico" wants no other "llave". */
export const CLASES = `
llave: perico perica stilson
cinta: teflon
panel: tablaroca durock
audifono: diadema headset handsfree
radio: kenwood baofeng`

/** What has several names, whichever of them stands on the shelf and which is asked for. */
export const MISMA_COSA = `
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
llave ajustable, llave inglesa, perico, perica
llave stilson, llave para tubo, stilson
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
octavo, 1/8
caguama, cerveza familiar
cloro, blanqueador
jabon en polvo, detergente
jitomate, tomate rojo
alimento, comida
electrolito, suero
agua mineral, agua con gas
aguacate, palta
huevo, blanquillo
sopa instantanea, sopa de vaso
botana, fritura
golosina, dulce
dulce, caramelo
paleta, chupaleta
chicle, goma de mascar
encendedor, mechero
cigarro, cigarrillo, tabaco
mantequilla, margarina
toallita, toalla humeda
shampoo, champu
acondicionador, enjuague
jabon liquido de manos, jabon para manos
cotonete, hisopo
curita, bandita, vendita
repelente, mata mosquitos
insecticida, matabichos, mata cucarachas
bolsa para basura, bolsa negra
desechable, unicel
popote, pajilla
aa, doble a
aaa, triple a
calentador, boiler, calenton
asiento para wc, tapa de baño, tapa para wc, asiento para baño
pastilla, interruptor termomagnetico
cemento para pvc, pegamento para tubo de pvc, pegamento para tubo
llave combinada, llave española, llave mixta
llave allen, llave hexagonal
pistola calafateadora, pistola para silicon
valvula de esfera, valvula de bola
apagador 3 vias, apagador de escalera
aerosol, spray
clavija, enchufe macho
extension, cable de extension
cincho, cintillo, sujetacables
brocha, pincel
llave de paso, valvula de paso
impermeabilizante, chapopote
pijas, tornillo para lamina
malla, tela de gallinero
tanque, cilindro de gas
zoclo, rodapie
azulejo, loseta, piso ceramico
linterna, lampara de mano
pegamento instantaneo, pegaloca
lija, papel de lija
cutter, navaja, exacto
soldadura, electrodo
mascarilla, cubrebocas
espejo, retrovisor
elevador de vidrio, levantavidrios, elevador de cristal, elevador de ventana
relevador, relay, relevo, rele
limpiador de carburador, carbuclean, carbuclin
aromatizante, pino para auto, desodorante de auto
filtro de combustible, filtro de gasolina
anticongelante, agua para radiador
aceite de motor, aceite de carro
direccional, cuarto
manija, jaladera
sensor de cigüeñal, sensor ckp
sensor de arbol de levas, sensor cmp
cubrepolvo, cubre polvo, bota de flecha
deposito, recuperador, botella de agua
cables pasa corriente, cables para pasar corriente
tolva, lodera, salpicadera
rin, aro
dama, mujer, señora, femenino
caballero, hombre, señor, masculino
infantil, niño
bebe, recien nacido
pantalon de mezclilla, jeans, pantalon vaquero, pantalon jean
mezclilla, jean, denim
legging, leggins, legins, mallon, licra
docena, 12p, 12pz, 12pzas
media docena, six, sixpack, 6p, 6pz, 6pzas, 6pk
sudadera con gorro, sudadera con capucha, hoodie
gorro, capucha
sudadera, buzo
calzon, trusa, pantaleta, panti, pantie, ropa interior
calzon, boxer
brasier, bra, sosten, sujetador, corpiño
brasier deportivo, top deportivo
traje de baño, bikini, calzoneta
gorra, cachucha
cinturon, cinto
chamarra, chaqueta
piel, cuero
mandil, delantal
uniforme medico, filipina, pijama quirurgica
uniforme quirurgico, filipina, pijama quirurgica
pijama, piyama
playera, camiseta, remera
playera sin mangas, camiseta de tirantes
tenis, zapato deportivo
zapatilla, tacon
sandalia, chancla, huarache
pantufla, babucha
calcetin, calceta, tin
pantimedia, media
cobija, manta, frazada
edredon, colcha
chico, chiquito, pequeño
floreado, flores
estampado, de dibujos
caqui, kaki, beige
morado, lila, violeta
cafe, marron
dorado, color oro
plateado, color plata
iii, 3
ii, 2
bulto, saco, costal
bulto, 50 kg
bulto, 25 kg
bulto, 40 kg
galon, 3.78 l
cuerda, mecate, soga, lazo
tinaco, tambo, cisterna
placa, tapa para apagador, tapa para contacto
cemento, pegamento
clutch, cloch, clotch
aceite de transmision, aceite de caja
zapatilla, zapato de tacon
analgesico, pastilla para dolor, aspirina, paracetamol
antiacido, sal de uvas, pastilla para agruras`
