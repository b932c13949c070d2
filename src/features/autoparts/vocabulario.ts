/** The words of the part sheet, in the order in which lists offer them. */
const lista = (texto: string) =>
  texto
    .trim()
    .split('\n')
    .map(linea => {
      const [valor = '', etiqueta = '', corta = ''] = linea.split(' | ')
      return { valor, etiqueta, corta }
    })

export const POSICIONES = lista(`
unica | Única / N/A
delantera | Delantera
trasera | Trasera
izquierda | Izquierda (Piloto)
derecha | Derecha (Copiloto)
delantera_izq | Delantera izquierda
delantera_der | Delantera derecha
trasera_izq | Trasera izquierda
trasera_der | Trasera derecha
superior | Superior
inferior | Inferior
juego | Juego completo`)

export const CALIDADES = lista(`
original_oem | Original (OEM)
premium | Premium / Equipo original
aftermarket | Aftermarket (Estándar)
economica | Económica
reconstruida | Reconstruida (Reman)
usada | Usada / Yonke`)

export const GARANTIAS = lista(`
normal | Garantía estándar de mostrador
sin_garantia_electrica | Parte eléctrica (sin devolución instalada)
fabricante | Garantía directa de fabricante
casco_cambio | Pieza a cambio (requiere casco)`)

export const TIPOS_CODIGO = lista(`
oem | OEM (Agencia)
fabricante | Fabricante
intercambio | Intercambio comercial
fmsi_sae | FMSI / SAE / Estándar`)

/** What a part is measured by against the old one; the last word stands behind the number in one-line texts. */
export const MEDIDAS = lista(`
pines | Pines conector | pines
dientes | Dientes / estrías | dientes
diametro_mm | Diámetro (mm) | Ø mm
espesor_mm | Espesor (mm) | esp. mm
amperaje_cca | CCA / Amperaje | CCA
viscosidad | Viscosidad (ej. 5W-30) | visc.
sistema_freno | Sistema (ej. Akebono) | sist.`)

/** What people read for one of these; a word from elsewhere is what it is. */
export const etiquetaDe = (opciones: ReturnType<typeof lista>, valor: string): string =>
  opciones.find(opcion => opcion.valor === valor)?.etiqueta ?? valor.trim()
