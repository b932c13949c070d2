/** Trade words and sizes that mean the same. The order of the entries decides ties; all are in normalised form. */

const tabla = (texto: string): Map<string, string[]> =>
  new Map(
    texto
      .trim()
      .split('\n')
      .map(linea => {
        const [clave = '', valores = ''] = linea.split(':')
        return [clave.trim(), valores.trim().split(' ')]
      }),
  )

export const SINONIMOS_BASE = tabla(`
manos: audifono diadema headset handsfree
libres: audifono diadema headset handsfree
camara: cam cctv domo ptz
camaras: cam cctv domo ptz
domo: camara cam cctv
domos: camara cam cctv
nvr: grabadora dvr
dvr: grabadora nvr
grabadora: nvr dvr
mp: megapixel mega mpix mpx
mpx: megapixel mega mp mpix
radio: walkie walkietalkie kenwood baofeng
intercom: radio walkie walkietalkie
diadema: audifono microfono headset
audifono: diadema headset manos libres
microfono: audifono diadema
guarda: registro caja conexion electrica
guardar: registro caja conexion electrica
cable: registro conexion electrica caja
cables: registro conexion electrica caja
cableado: registro conexion electrica caja
registro: caja conexion electrica cables
caja: registro conexion electrica cables`)

export const SINONIMOS_FERRETERIA = tabla(`
perico: llave ajustable perica
perica: llave ajustable perico
stilson: llave tubo plomero
thinner: tiner adelgazador solvente
tiner: thinner adelgazador solvente
pija: tornillo autorroscante fijacion
taquete: anclaje expansion plastico
cople: copla union conector
copla: cople union conector
esmeril: miniesmeriladora pulidora amoladora
pulidora: miniesmeriladora esmeril amoladora
rotomartillo: taladro percutor sds
teflon: cinta selladora ptfe
tablaroca: panel yeso durock
poliducto: manguera corrugada conduit
chalupa: caja registro rectangular`)

/** A size and its other spellings, as `reescribirMedidas` writes them and as people say them. */
const EQUIVALENCIAS_FRACCION = tabla(`
1/8: 18pulg 0125pulg 317mm 32mm 3mm octavo
3/16: 316pulg 01875pulg 476mm 48mm
1/4: 14pulg 025pulg 635mm 6mm cuarto
5/16: 516pulg 03125pulg 79mm 8mm
3/8: 38pulg 0375pulg 95mm 952mm 10mm
1/2: 12pulg 05pulg 127mm 13mm media
5/8: 58pulg 0625pulg 158mm 16mm
3/4: 34pulg 075pulg 19mm 1905mm trescuartos
7/8: 78pulg 0875pulg 222mm 22mm
1pulg: 254mm 25mm unapulgada
1-1/4: 114pulg 125pulg 317mm 32mm
1-1/2: 112pulg 15pulg 38mm 381mm
2pulg: 508mm 50mm 51mm dospulgadas
3pulg: 75mm 762mm trespulgadas
4pulg: 100mm 1016mm 110mm cuatropulgadas
4-1/2: 412pulg 45pulg 115mm`)

export const MARCAS_CONOCIDAS = new Set(
  'dahua hikvision hik axis bosch samsung tplink ubiquiti kenwood motorola baofeng icom'.split(' '),
)

/** Synonym → the words of the base table that name it. */
export const SINONIMOS_INVERSOS = new Map<string, string[]>()
for (const [clave, valores] of SINONIMOS_BASE) {
  for (const valor of valores)
    SINONIMOS_INVERSOS.set(valor, [...(SINONIMOS_INVERSOS.get(valor) ?? []), clave])
}

/** Spelling of a size → all spellings of the same size; one that stands for two sizes gets both. */
export const GRUPOS_FRACCION = new Map<string, Set<string>>()
for (const [clave, valores] of EQUIVALENCIAS_FRACCION) {
  const grupo = [clave, ...valores]
  for (const miembro of grupo) {
    GRUPOS_FRACCION.set(miembro, new Set([...(GRUPOS_FRACCION.get(miembro) ?? []), ...grupo]))
  }
}
