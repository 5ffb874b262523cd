# `cmake --install build --prefix FOLDER` copies everything that is needed to play. FOLDER/play starts the game. The
# programs keep their debug information, because crash reports use it.
install(TARGETS vyx vyx_server DESTINATION .)
install(PROGRAMS play DESTINATION .)
install(DIRECTORY ${CONTENT} ${PROJECT_BINARY_DIR}/downloads DESTINATION .)
# Content from which the build has generated other files isn't needed any more.
install(DIRECTORY content/ DESTINATION content
        REGEX "/content/(art_scripts|gamedata|pictures|sounds|package.*|[.]npmrc|icon_licenses.txt)$" EXCLUDE)

# The licences of the fonts, icons and instruments, which demand that their text is passed on.
install(FILES content/icon_licenses.txt DESTINATION licenses RENAME icons.txt)
foreach(font lilita-one nunito)
  install(FILES ${PACKAGES}/node_modules/@fontsource/${font}/LICENSE DESTINATION licenses RENAME ${font}.txt)
endforeach()
foreach(package fonts-noto-core fonts-noto-cjk fluid-soundfont-gm)
  install(FILES /usr/share/doc/${package}/copyright DESTINATION licenses RENAME ${package}.txt)
endforeach()
