import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/** Imports run downwards only: pages, components, store, common, platform, contract. */
const mayNotUse = (files, folders) => ({
  files,
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: folders.map((folder) => ({
          group: [`@/${folder}`, `@/${folder}/**`],
          message: `This layer does not know ${folder}.`,
        })),
      },
    ],
  },
})
const pages = ['pages', 'pages_*']

export default ts.config(
  { ignores: ['dist', 'node_modules', '.data', '.cache', 'public'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    rules: {
      'no-undef': 'off',
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
      'vue/first-attribute-linebreak': 'off',
      'vue/attributes-order': 'off',
      'vue/attribute-hyphenation': 'off',
      'vue/v-on-event-hyphenation': 'off',
      'vue/custom-event-name-casing': 'off',
      'vue/no-v-html': 'error',
      'vue/order-in-components': 'off',
      'vue/component-definition-name-casing': 'off',
    },
  },
  mayNotUse(['src/platform/**'], ['common', 'store', 'components', 'shell', ...pages]),
  mayNotUse(['src/common/**'], ['store', 'components', 'shell', ...pages]),
  mayNotUse(['src/store/**'], ['components', 'shell', ...pages]),
  mayNotUse(['src/components/**'], ['shell', ...pages]),
)
