/** The last digit of a printed barcode follows from the others. */
export function digitoControl(sinEl: string): number {
  const suma = [...sinEl]
    .reverse()
    .reduce((total, cifra, i) => total + Number(cifra) * (i % 2 === 0 ? 3 : 1), 0)
  return (10 - (suma % 10)) % 10
}

/** Such a code isn't the beginning, or the end, of a longer one. */
export const esBarrasEntero = (codigo: string): boolean =>
  /^(\d{8}|\d{12,14})$/.test(codigo) && digitoControl(codigo.slice(0, -1)) === Number(codigo.at(-1))
