import { own } from '../core/own.ts'

/** Pictures of the title bar's own icons, for browsers where a script must paint them: 60 by 60 pixels, to be used as masks. */
export const frameworkIcon = {
  images: {
    favorites: [
      'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAADwAAAA8CAYAAAA6/NlyAAAEvklEQVR4AeyaSagcRRzGJ6IoqCiiFz',
      'cUBRdQ3BVXPLgvBwVR3PcFDx5cQAS9uKB48CDiwQVcULyKiHhwR1DIdglJSHJIcghJIAvZIMvvN48OPZN53V1VXT0zyXt8X//rVV',
      'fV//ume7qruuew3iH2N2f4YD/g4zrCT/DBvgI7xzgMP4LLz+D7UOOE7jAOw8+X7D1ZKndS7NrwObi6Cha4moJ1hG7QteGnRtjq9C',
      'h3adhcj40wbJ37Ruxqv6qzREi/A54Ih3ESFbfDTtCl4aorctW+Vj+Irgx7ZO+uUH4n+zzShLzoyvCj2KjKdQT7H4TZUSWizeRPNx',
      'jsuQZtkpt0YfgKVDa519rmUtpmRReGQy5Ij2d1y+C5DR9FjodgU/g99vvctH1ou15uw/ei6GjYFMfT8B6YDbkNh5zOhcmsp3VOwy',
      'fj4EYYipvpYF9C+8hp+BnkzoOhsE+2o9zUsBcfZ0Jnof4ieD10bvwAUWMvE9+Eb5U4amXE7kZ4llblsRzbHOYyp7nVoBY1qU2NdK',
      'vGsGEH/I0ui+BKuAHuhdvhOrgczoe/wx/ht/BT+AFUoMIKnkJdLE6jYzGO0bHNYS5zmlsNalGT2tSoVjWrfSFj6MXVGMUZlA2fSZ',
      'UD3kC8AJ4BT4DTBjWr/UKE6+ULonN5Qm/gtuSn8ke/9uDa/IOd9bCP8hG24jY238MtcDOcVqhdD99h4Ca4H8OGt7HnfvgePAZOK9',
      'T+DuK9wOmJ4gyGDc/U9no2vot/tsJpg0dX7R60A7TPZtiGP7G5HHoVJEwF1OqKS+0jBVcZtsMSNg7wK3HSoUa1anpWrXWG7egpcg',
      'uFD+Gkwnu0GtVaqbGJYQfYw8aZjku9XZQnBTsQch98FaqRUI2mhotRvqFwLVwLxw01+ObihxAhoYYd+z82F0MjYSxwMqEGp5YBAg',
      'ZnWiEdnbv6rOrLkE4ttf2cca6BaiCEIeYIlzO4jHupXJG5/CLjJ72LSjVM/t5HbH6BufEzCT6GSWjD8JEocFVCyAqfnhyemqENw9',
      'chQtOErDCHi/6kJG0YHliNJKmp75yca85w/Yc80MLnyN4PByoz/nMJY5uTEIfUI3xrXNroXvPomXRapxpOSo74GPjcOqZfv0+q4a',
      'TkfQXhm6ScKYbPReupMAZOSb+K6Uif0+HZMAophmM+6RWo9F7qlNRf5Fm2juogxOTuJ0gxHPL93U02f2p4PvFPWMCydS7gbVPU18',
      'WQ3ANjxRp2iudUb2CwWf5ZTP1l8DW4Ew7DOhfwtrHt8P5R/2vYK/aofZV1sYb9+WDde1+fRrxOdu/TC4h1sI1vC96oa8h+c19JDE',
      'as4brv0F8oUfy7xJBTlea9t9n4e4+/iVWo03BgX2raNuzT/hcY14vRMmIsltLRRYnr39mejXta0ywMMYaPI8Wo08lnweex7xPoWz',
      'xCEhzD9a9juhYeHsxna8cOV9b9H2PYROVxfVH1MBW+s11DbBurGdB3Xv58YiPlMnzMVP6/thxj2PevxcC+q3UC8nVRkTH62tPvdv',
      'kp5abQfDGG/yWJtyS/p/7MqPwBsCsrPJt8Du2V3/fZ/4dmizFsDt+sO2mwPA56C1sVkzjWcEyuiegzZ3giDkNGEfsAAAD//5XV6b',
      '8AAAAGSURBVAMAeRWgeT1mkJIAAAAASUVORK5CYII=',
    ].join(''),
    add: [
      'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAADwAAAA8CAYAAAA6/NlyAAAB4klEQVR4AeyYXUpEMQyFB7fgTkQURd',
      'AFuBTFdxFUxA2oW/FdH8QnfzbiFtRzYIRrbQ9zoYm9vRmSmTtNm+bLGRjI2mJmrwDuXfBQ2EHhDdxxtHQ+49HPvBW+BtoL/HbpfL',
      '7Cs5t5Am+D6hSe2hkWNuEu5gm8JYh2RKxqyBN4XVSuYuLY+JAn8PjqDE4EsEFTm0oZCjclh0ExobBBU5tKOTeFFwHc1O/PoJhQ2K',
      'CpTaUMhZuSw6CYUNigqU2lDIUHcnCiyOniBdZq+AHylIyxGncwB2tm7dm7SgoPp4vnOFnD95GnZIzVuIM5OBEtTkNzwKXpYqnYVt',
      'ez09AcsJoutgpXquvPNDQH/FU6PcH1z7TmHPBbumnC39/T2nPAT9h0D5+6kYEsvzhywNxwiLc9+An8spI/Ik/JGKt1zzEu2YWTAR',
      '9DW8gBALtzg+38b6vhD8hVMsZq3MEcd7jkGZ61ksLZzT0sBnAPKiqGUFh1p4dYKNyDioohFFbd6SEWCvegomIIhVV3eoiFwj2oqB',
      'jmpTA6EcBogpV9iMQqJo6ND3kq/CrKUzFxbHzIE5gzMk4S0yq5xli6bvLdE5gAnCT+TEPldJGbLdwbmAxUk9NQOV3kRgv/D2ALjp',
      'VzBvDKrZroxm8AAAD//+NgK2AAAAAGSURBVAMARTdweT1qgBoAAAAASUVORK5CYII=',
    ].join(''),
  } as Record<string, string>,

  getImageData(iconCls: string, fallback = ''): string {
    return own(frameworkIcon.images, iconCls) ?? fallback
  },
}
