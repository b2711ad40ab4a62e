/*
 * Builds the functions that a form's script can call, bound to the state and behaviour of one open
 * form. useOperations returns a factory that is called for each run, and what the script writes
 * through setValue carries that run's cause on, so a chain of scripts can be counted and ended.
 * Named reads fall back from values to queryData when the record is stored. Work that takes time,
 * such as locating or loading choices, gives the script nothing back and shows its outcome in the
 * form later.
 */
import { isEmpty } from '@/common/util/empty'
import { locate, streetOf } from '@/common/util/locate'
import { moment } from '@/common/util/moment'
import { positionErrors } from '@/platform/position'
import { useTimers } from '@/platform/page'
import { $http, $message, $Router } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import type { ControlKind, FormField } from '@contract/forms/descriptions'
import type { Cause, useBehaviour } from '../behaviour'
import { asText, isSame, readValue, type Values } from '../fieldValues'
import { changeTreeValue } from '../options'
import type { SheetState } from '../state'
import { isMainPath } from './address'
import { hideOrShow, isNamed, namesIn, setKind } from './fieldChanges'
import type { Operations } from './sandbox'

interface Hosts {
  run: (field: FormField, cause: Cause) => void
  /** The user can't go on here. */
  back: () => void
}

/** What the scripts of a form may do. Each run gets operations that know what has led to it. */
export function useOperations(state: SheetState, behaviour: ReturnType<typeof useBehaviour>, { run, back }: Hosts) {
  const { fields, fieldOf, values, queryData, isStored, differences, view } = state
  const { dictData } = behaviour
  const { after } = useTimers()
  // Fields without an attributeCode never match, and a name that belongs to no field is passed
  // over.
  const named = (names: unknown) =>
    fields.value.filter(({ attributeCode }) => attributeCode && namesIn(names).includes(attributeCode))

  // While a stored record has nothing in values for a code, the script reads what queryData holds
  // for it.
  function valueNow(code: string) {
    const current = isEmpty(values[code]) && isStored.value ? queryData.value[code] : values[code]
    return readValue(fieldOf(code), current, differences)
  }

  // With names, each code goes through valueNow; without, the codes of both sources are listed but
  // read from values alone, with '' for whatever is falsy.
  function getFromValue(names?: string) {
    const codes = names ? namesIn(names) : Object.keys({ ...queryData.value, ...values })
    return Object.fromEntries(codes.map((code) => [code, names ? valueNow(code) : values[code] || '']))
  }

  async function place(mode?: string) {
    // The lazy match ends at the first 市: 河南省郑州市金水区 becomes 河南省郑州市. An address without one is kept
    // whole.
    const address = await locate()
    if (mode === '区域' && differences.embedded) return streetOf(address)
    return /^.*?市/.exec(address)?.[0] ?? address
  }

  /** Fills the choices of a field from an address of the main back end, so that no value of the form goes elsewhere. */
  async function loadDefaultValue(address: string, codes: string, attributeCode: string) {
    if (!address || !fieldOf(attributeCode)) return
    // This has to come before the request, whose query carries values of the form.
    if (!isMainPath(address)) throw new Error(`"${address}" is no path of the main back end.`)
    const query = Object.fromEntries(
      named(codes).map((field) => [field.attributeCode, asText(values[field.attributeCode])]),
    )
    const asked = $http.request({ url: address, method: 'GET', params: query }) as Promise<ApiResponse<Values[]>>
    // A failed request counts as no answer, so the choices already there stay; a success without a
    // result empties them.
    const answer = await asked.catch(() => undefined)
    if (answer?.success) dictData[attributeCode] = changeTreeValue(answer.result ?? [], { inputValueRange: 'id' })
  }

  function jump(name: string, params: Values = {}) {
    const isAddress = differences.embedded && /https?:\/\//.test(name)
    // The address is spread in last, so it wins over a url among the params.
    $Router.pushSent(isAddress ? { name: 'webView', params: { ...params, url: name } } : { name, params })
  }

  return (cause: Cause): Operations => {
    const setValue = (code: string, value: unknown) => void behaviour.setValue(code, value, cause)
    // Flattens [{ a: 1 }, { b: null }] into the pairs a/1 and b/null. Empty values are written as
    // '' and never reach read, so no date is made from them.
    const setAll = (list: Values[], read: (value: unknown) => unknown) =>
      list
        .flatMap(Object.entries<unknown>)
        .forEach(([code, value]) => setValue(code, isEmpty(value) ? '' : read(value)))

    return {
      setValue,
      getFromValue,
      loadDefaultValue,
      jump,
      inputChange: setValue,
      selectRadio: (list: { attributeCode: string; value: unknown }[]) =>
        list.forEach(({ attributeCode, value }) => setValue(attributeCode, value)),
      // The argument has crossed the border as JSON and is only a copy, so the form's own field is
      // looked up by its code.
      keyUpInput: ({ attributeCode }: FormField) => {
        const field = fieldOf(attributeCode)
        if (field && !isEmpty(values[attributeCode])) run(field, cause)
      },
      // The writes come after the script has ended; a read later in the same run still finds the
      // old values.
      setFromValue: (list: Values[]) => void after(100, () => setAll(list, (value) => value)),
      setTimeValue: (list: Values[]) => setAll(list, (value) => `${moment(value as string).valueOf()}`),

      hiddenOrShowFromValue: (names: string, mode?: string) =>
        fields.value
          .filter((field) => isNamed(field, namesIn(names), view))
          .forEach((field) => hideOrShow(field, mode, differences)),
      setFromDisable: (names: string, flag?: number) =>
        named(names).forEach((field) => void (field.inputIsEdit = Number(flag) || 0)),
      requiredFill(names: string, flag?: number) {
        named(names).forEach((field) => void (field.inputIsRequired = Number(flag) || 0))
        return ''
      },
      // The kind changes first; then a record not yet stored loses the value entered under the
      // former kind, while a stored one keeps its own.
      setControlType(code: string, kind: ControlKind) {
        if (!code || !kind) return
        named(code).forEach((field) => setKind(field, kind))
        if (!isStored.value) setValue(code, '')
      },

      // Answers with the labels of the named fields that are empty in values, which a save script
      // can return to stop the save.
      requireOption: (names: string) =>
        names
          ? named(names)
              .filter(({ attributeCode }) => isEmpty(values[attributeCode]))
              .map(({ showName }) => showName)
          : '',
      formTips: (text: string) => void $message.success(asText(text)),
      // Even a delay of 0 puts the lookup after the running script, so it sees what that script
      // has set.
      changeInforValue: (code: string) =>
        void after(0, () => {
          const option = dictData[code]?.find(({ value }) => isSame(value, values[code]))
          if (option && !isEmpty(values[code])) $message.toast(option.value, 1)
        }),

      // A promise can't cross to the script, so the address arrives through setValue once it is
      // known.
      setLocation: (code: string, mode?: string) =>
        void place(mode).then(
          (address) => setValue(code, address),
          ({ code: reason, message }: { code?: number; message: string }) => {
            $message.error(reason === positionErrors.refused ? '请开启手机端GPS定位！' : message)
            if (!differences.embedded) back()
          },
        ),

      '$Router.push': $Router.push,
      '$Router.replace': $Router.replace,
      '$Router.replaceAll': $Router.replaceAll,
      '$Router.pushTab': $Router.pushTab,
      '$Router.back': $Router.back,
    }
  }
}
