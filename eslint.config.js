import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/**
 * Imports run downwards only: shell, pages, subjects, components, store, common, platform, contract. A file
 * may not use the folders named here, neither by the alias nor by a relative path.
 */
const mayNotUse = (files, folders) => ({
  files,
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: folders.map((folder) => ({
          regex: `^(@|(\\.\\./)+)/?${folder}(/|$)`,
          message: 'This layer does not know that folder.',
        })),
      },
    ],
  },
})
const pages = 'pages\\w*'

/** Only the formatter is pleased by these. Packing fields this way also switches off the check for unknown ones. */
const packed = [
  { selector: 'ObjectExpression > SpreadElement > ObjectExpression', message: 'Write the fields themselves.' },
  {
    selector: ':matches(ArrayExpression, CallExpression, NewExpression) > SpreadElement > ArrayExpression',
    message: 'Write the items themselves.',
  },
]

/** Whoever rewords a text doesn't look for what compares it. */
const shown = '/^(label|title|text|word|tag|heading|content|message|name|.+(_name|Name|Title))$/'
const chinese = '/[\\u4e00-\\u9fff]/'
const isShown = (place) => `:matches([${place}.name=${shown}], [${place}.property.name=${shown}])`
const asKey = {
  selector: `:matches(${[
    `BinaryExpression${isShown('left')}[right.value=${chinese}]`,
    `BinaryExpression${isShown('right')}[left.value=${chinese}]`,
    `SwitchStatement${isShown('discriminant')} > SwitchCase[test.value=${chinese}]`,
    `CallExpression${isShown('callee.object')}[callee.property.name=/^(includes|startsWith|endsWith)$/][arguments.0.value=${chinese}]`,
    `CallExpression${isShown('arguments.0')}[callee.property.name=/^(includes|indexOf)$/][callee.object.elements.0.value=${chinese}]`,
  ].join()})`,
  message: 'A shown text is no key: compare an id, or the named constant that the text comes from.',
}

/** One process answers all requests: whatever works long on one of them keeps everybody waiting. */
const longWork = {
  selector:
    ':matches(ImportDeclaration[importKind!=type], ImportExpression)[source.value=/^(sharp|qr|write-excel-file|mediabunny)\\b/]',
  message: 'Let beside() do it: add it to the works in backend/beside.',
}

/** The compiler knows what each page is opened with, but not what stands in an address. */
const unseenParameters = {
  selector:
    'CallExpression[callee.name=/^(navigateTo|redirectTo)$/]:matches([arguments.1.type=ObjectExpression], [arguments.0.type=TemplateLiteral], [arguments.0.value=/[?]/])',
  message: 'Open the page by its name, with $Router.',
}
const unseenInAddress = {
  selector: ':matches(Literal[value=/^.pages\\w*.[^?]*[?]/], TemplateElement[value.raw=/^.pages\\w*.[^?]*[?]/])',
  message: 'Make the address with pathOf(), which knows what the page is opened with.',
}

export default ts.config(
  { ignores: ['dist', 'node_modules', '.data', '.cache', 'public'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  prettier,
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    rules: {
      'no-undef': 'off',
      '@typescript-eslint/no-explicit-any': 'error',
      // How a subject adds its part to a shared map of types.
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/attributes-order': 'off',
      'vue/attribute-hyphenation': 'off',
      'vue/v-on-event-hyphenation': 'off',
      'vue/custom-event-name-casing': 'off',
      'vue/no-v-html': 'error',
      'vue/order-in-components': 'off',
      'vue/component-definition-name-casing': 'off',
      'no-restricted-syntax': ['error', ...packed],
    },
  },
  {
    // Phones with iOS 15 run the app. An expression that they can't read keeps its whole file, and so the app, from starting.
    files: ['src/**', 'contract/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        ...packed,
        asKey,
        { selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: 'iOS knows lookbehind from 16.4 on.' },
        {
          selector:
            'MemberExpression[property.name=/^(toSorted|toReversed|toSpliced|withResolvers|groupBy|canParse|fromAsync)$/]',
          message: 'iOS 15 does not know it.',
        },
        {
          selector: 'MemberExpression[object.name=AbortSignal][property.name=/^(timeout|any)$/]',
          message: 'iOS 15 does not know it: endAfter() of the requests does the same.',
        },
        {
          selector: 'CallExpression[callee.name=defineAsyncComponent]',
          message: 'A lost file would leave its button dead: late() asks for it again.',
        },
        unseenParameters,
      ],
      'vue/no-restricted-syntax': ['error', asKey],
    },
  },
  {
    files: ['backend/**'],
    ignores: ['backend/beside/**', '**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', ...packed, asKey, longWork, unseenInAddress] },
  },
  mayNotUse(['src/platform/**'], ['common', 'store', 'components', 'subjects', 'services', 'shell', pages]),
  mayNotUse(['src/common/**'], ['store', 'components', 'subjects', 'services', 'shell', pages]),
  mayNotUse(['src/store/**'], ['components', 'subjects', 'services', 'shell', pages]),
  mayNotUse(['src/components/**'], ['subjects', 'shell', pages]),
  mayNotUse(['src/subjects/**'], ['shell', pages]),
  // What pages of several groups share lies in subjects or components.
  mayNotUse(['src/pages*/**'], ['shell', pages]),
)
