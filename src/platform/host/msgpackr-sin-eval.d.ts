/** The same library without code made at run time, which the page's security policy forbids. */
declare module 'msgpackr/index-no-eval' {
  export { Packr } from 'msgpackr'
}
