# `cmake --install build --prefix FOLDER` copies everything that is needed to play, and FOLDER/play starts the game. The
# programs keep their debug information, so that a crash can be traced to a line of the source code.
install(TARGETS vyx vyx_server DESTINATION .)
install(PROGRAMS play DESTINATION .)
install(DIRECTORY ${CONTENT} ${PROJECT_BINARY_DIR}/downloads DESTINATION .)
# Excludes files that are only needed to build the project.
install(DIRECTORY content/ DESTINATION content
        REGEX "/content/(art_scripts|gamedata|pictures|sounds|package.*|[.]npmrc|icon_licences.txt)$" EXCLUDE)

add_test(NAME install COMMAND ${PROJECT_SOURCE_DIR}/tests/install_test)
set_tests_properties(install PROPERTIES ENVIRONMENT BUILD=${PROJECT_BINARY_DIR})

# The licences of the fonts, the icons, the sound font and the statically linked libraries. They have to be included in
# all copies of the game.
install(FILES content/icon_licences.txt DESTINATION licences RENAME icons.txt)
foreach(font lilita-one nunito)
  install(FILES ${PACKAGES}/node_modules/@fontsource/${font}/LICENSE DESTINATION licences RENAME ${font}.txt)
endforeach()
foreach(package fonts-noto-core fonts-noto-cjk fluid-soundfont-gm libgcc-s1 libiberty-dev)
  install(FILES /usr/share/doc/${package}/copyright DESTINATION licences RENAME ${package}.txt)
endforeach()
