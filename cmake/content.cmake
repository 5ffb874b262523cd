# Generates all content that isn't written by hand, such as images, bodies, sounds and fonts, in build/content. The
# icons and fonts come from the packages in content/package.json, which are installed in the build folder and never
# committed.
set(CONTENT ${PROJECT_BINARY_DIR}/content)
set(PACKAGES ${PROJECT_BINARY_DIR}/packages)
set(RUN_CACHED ${PROJECT_SOURCE_DIR}/tools/run_cached)  # Reuses earlier results for the same inputs.
set(LOCK ${PROJECT_SOURCE_DIR}/content/package-lock.json)

# The programs in the build folder use this link to find the content that isn't generated. It is relative, so that they
# still run if the project is moved.
file(RELATIVE_PATH source_content ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR}/content)
file(CREATE_LINK ${source_content} ${PROJECT_BINARY_DIR}/source_content SYMBOLIC)

# DEBUG=ON tools/build uses the content of another build folder.
set(CONTENT_BUILD "" CACHE STRING "Next to this build folder: the one that contains the content. Default: this one")
if(CONTENT_BUILD)
  foreach(name content downloads)
    if(NOT EXISTS ${PROJECT_BINARY_DIR}/${name})
      file(CREATE_LINK ../${CONTENT_BUILD}/${name} ${PROJECT_BINARY_DIR}/${name} SYMBOLIC)
    endif()
  endforeach()
  add_custom_target(content)
  add_custom_target(content_test)
  return()
endif()

find_program(NPM npm REQUIRED)

# generator(make_sound USES base): defines a program that generates content. The generated files depend on a copy of the
# program in build/generators. The copy is replaced only if the binary has changed, so most changes to shared code don't
# cause the content to be regenerated.
function(generator name)
  program(${name} ${ARGN})
  # Produce the same binary with and without unity builds. Otherwise, the content would be regenerated.
  set_target_properties(${name} PROPERTIES UNITY_BUILD OFF DISABLE_PRECOMPILE_HEADERS ON)
  target_link_options(${name} PRIVATE -Wl,--gc-sections)
  set(copy ${PROJECT_BINARY_DIR}/generators/${name})
  add_custom_command(OUTPUT ${copy} BYPRODUCTS ${copy}.new
    COMMAND ${CMAKE_COMMAND} -E make_directory ${PROJECT_BINARY_DIR}/generators
    COMMAND ${CMAKE_OBJCOPY} --strip-all -R .note.gnu.build-id $<TARGET_FILE:${name}> ${copy}.new
    COMMAND ${CMAKE_COMMAND} -E copy_if_different ${copy}.new ${copy}
    DEPENDS ${name} COMMENT "Checking if ${name} has changed" VERBATIM)
endfunction()
if(NOT SANITIZE)
  set_target_properties(base PROPERTIES UNITY_BUILD OFF DISABLE_PRECOMPILE_HEADERS ON)
  # Allows the linker to remove functions and data that generators don't use.
  target_compile_options(base PRIVATE -ffunction-sections -fdata-sections)
endif()

add_custom_command(OUTPUT ${PACKAGES}/installed
  COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/content/package.json ${LOCK} ${PACKAGES}
  COMMAND ${CMAKE_COMMAND} -E chdir ${PACKAGES} ${NPM} ci --include=optional --ignore-scripts --loglevel=error --no-audit --no-fund --no-update-notifier > ${PACKAGES}/npm.log
  COMMAND ${CMAKE_COMMAND} -E touch ${PACKAGES}/installed
  DEPENDS ${LOCK} ${PROJECT_SOURCE_DIR}/content/package.json
  COMMENT "Installing icons and fonts" VERBATIM)
file(MAKE_DIRECTORY ${PACKAGES})

# Each script writes a list of the files it used (DEPFILE), and runs again if one of them changes. Keep CMake from
# converting these lists, because it fails to escape "#" in the names of effects.
cmake_policy(SET CMP0116 OLD)
find_program(NODE node REQUIRED)
set(ART_SCRIPTS ${PROJECT_SOURCE_DIR}/content/art_scripts)

# The icons that images can use: icons from packages, and the game's own icons, which replace emoji with the same names.
# icons.js doesn't touch the index if no icon has changed, so the images aren't redrawn.
set(ICONS ${PROJECT_BINARY_DIR}/icons)
add_custom_command(OUTPUT ${ICONS}/index.json BYPRODUCTS ${ICONS}/emoji/coin.json
  COMMAND ${CMAKE_COMMAND} -E env NODE_PATH=${PACKAGES}/node_modules OUTPUT=icons/index.json DEPFILE=${ICONS}.d
          ${NODE} --require ${ART_SCRIPTS}/lib/used-files.js ${ART_SCRIPTS}/icons.js ${ICONS}
  DEPENDS ${PACKAGES}/installed ${ART_SCRIPTS}/icons.js DEPFILE ${ICONS}.d COMMENT "Collecting icons" VERBATIM)

generator(pack_pictures USES base LIBS fmt::fmt PkgConfig::librsvg-2.0 PkgConfig::cairo PkgConfig::libzstd)
set(PACK_PICTURES ${PROJECT_BINARY_DIR}/generators/pack_pictures)
file(GLOB pictures CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/pictures/*.json ${PROJECT_SOURCE_DIR}/content/pictures/*.svg)
add_custom_command(OUTPUT ${CONTENT}/Drawings/pictures.json
  COMMAND ${PACK_PICTURES} ${PROJECT_SOURCE_DIR}/content/pictures ${ICONS} ${CONTENT}/Drawings/pictures.json
  DEPENDS ${PACK_PICTURES} ${ICONS}/index.json ${pictures}
  COMMENT "Drawing icons" VERBATIM)
set(drawings ${CONTENT}/Drawings/pictures.json)

# art_script(places/cave/pictures place cave): runs `content/art_scripts/place.js` with the argument "cave" and lists its
# images in Drawings/places/cave/pictures.json.
function(art_script index script)
  set(output ${CONTENT}/Drawings/${index}.json)
  add_custom_command(OUTPUT ${output}
    COMMAND ${PROJECT_SOURCE_DIR}/tools/draw ${PROJECT_BINARY_DIR} ${index} ${script} ${ARGN}
    DEPENDS ${PROJECT_SOURCE_DIR}/tools/draw ${ART_SCRIPTS}/${script}.js ${PACKAGES}/installed ${PACK_PICTURES} ${ICONS}/index.json
    DEPFILE ${PROJECT_BINARY_DIR}/drawn/${index}.d COMMENT "Drawing ${index}" VERBATIM)
  set(drawings ${drawings} ${output} PARENT_SCOPE)
endfunction()
foreach(script cast events portraits shop narrator clans effects logo rewards home fights quests arena ladder portal collection taunts title)
  art_script(${script} ${script})
endforeach()
file(GLOB scripts CONFIGURE_DEPENDS ${ART_SCRIPTS}/places/*.js)
foreach(script ${scripts})
  cmake_path(GET script STEM name)
  art_script(places/${name}/pictures place ${name})
endforeach()
file(GLOB scripts CONFIGURE_DEPENDS ${ART_SCRIPTS}/regions/*.js)
foreach(script ${scripts})
  cmake_path(GET script STEM name)
  art_script(map/${name}/pictures region ${name})
endforeach()

# font(LilitaOne.woff PATH): copies a font. PATH is relative to the font packages, or the absolute path of a system
# font.
set(fonts)
function(font name path)
  cmake_path(ABSOLUTE_PATH path BASE_DIRECTORY ${PACKAGES}/node_modules/@fontsource)
  add_custom_command(OUTPUT ${CONTENT}/fonts/${name}
    COMMAND ${CMAKE_COMMAND} -E copy ${path} ${CONTENT}/fonts/${name}
    DEPENDS ${PACKAGES}/installed VERBATIM)
  set(fonts ${fonts} ${CONTENT}/fonts/${name} PARENT_SCOPE)
endfunction()
font(LilitaOne.woff lilita-one/files/lilita-one-latin-400-normal.woff)
font(LilitaOne-Ext.woff lilita-one/files/lilita-one-latin-ext-400-normal.woff)
foreach(weight 700 800 900)
  font(Nunito-${weight}.woff nunito/files/nunito-latin-${weight}-normal.woff)
  font(Nunito-${weight}-Ext.woff nunito/files/nunito-latin-ext-${weight}-normal.woff)
  font(Nunito-${weight}-Cyrillic.woff nunito/files/nunito-cyrillic-${weight}-normal.woff)
  font(Nunito-${weight}-Vietnamese.woff nunito/files/nunito-vietnamese-${weight}-normal.woff)
endforeach()
foreach(script "" Arabic Hebrew Thai)
  font(NotoSans${script}.ttf /usr/share/fonts/truetype/noto/NotoSans${script}-Bold.ttf)
endforeach()
add_custom_command(OUTPUT ${CONTENT}/fonts/NotoSansCJK.ttf
  COMMAND ${PROJECT_SOURCE_DIR}/tools/subset_cjk_font /usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc ${CONTENT}/fonts/NotoSansCJK.ttf
  DEPENDS ${PROJECT_SOURCE_DIR}/tools/subset_cjk_font VERBATIM)
list(APPEND fonts ${CONTENT}/fonts/NotoSansCJK.ttf)

# Renders the sounds: content/sounds/Sfx/ButtonClick.json becomes Audio/Sfx/ButtonClick.ogg, and so on.
generator(make_sound USES base LIBS fmt::fmt PkgConfig::sndfile PkgConfig::fluidsynth PkgConfig::libebur128)
set(MAKE_SOUND ${PROJECT_BINARY_DIR}/generators/make_sound)
set(sounds)
file(GLOB_RECURSE descriptions CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/sounds/*.json)
foreach(description ${descriptions})
  cmake_path(RELATIVE_PATH description BASE_DIRECTORY ${PROJECT_SOURCE_DIR}/content/sounds OUTPUT_VARIABLE name)
  cmake_path(REPLACE_EXTENSION name ogg)
  list(APPEND sounds ${CONTENT}/Audio/${name})
  add_custom_command(OUTPUT ${CONTENT}/Audio/${name}
    COMMAND ${RUN_CACHED} ${CONTENT}/Audio/${name} ${MAKE_SOUND} ${description} -- ${MAKE_SOUND} /usr/share/sounds/sf2/FluidR3_GM.sf2 ${description} ${CONTENT}/Audio/${name}
    DEPENDS ${MAKE_SOUND} ${description} COMMENT "Rendering the sound ${name}" VERBATIM)
endforeach()

# Delete sounds whose descriptions no longer exist. Otherwise, they would override files with the same names in
# content/Audio.
file(GLOB_RECURSE old_sounds ${CONTENT}/Audio/*.ogg)
list(REMOVE_ITEM old_sounds ${sounds})
foreach(sound ${old_sounds})
  file(REMOVE ${sound})
endforeach()

# The world document and the text tables. Each is merged from all files in a folder, such as content/gamedata/**.json or
# content/texts/English/**.json. The folders are dependencies as well, so that deleted files are detected.
set(world)
file(GLOB_RECURSE parts CONFIGURE_DEPENDS LIST_DIRECTORIES true ${PROJECT_SOURCE_DIR}/content/gamedata/*.json)
if(parts)
  set(world ${CONTENT}/Data/gamedb.json)
  add_custom_command(OUTPUT ${world} COMMAND gamedata build ${PROJECT_SOURCE_DIR}/content/gamedata ${world}
    DEPENDS gamedata ${parts} COMMENT "Merging the game database" VERBATIM)
endif()
set(texts)
set(english ${PROJECT_SOURCE_DIR}/content/texts/English)  # The fallback for missing translations.
file(GLOB_RECURSE parts CONFIGURE_DEPENDS LIST_DIRECTORIES true ${PROJECT_SOURCE_DIR}/content/texts/*.json)
file(GLOB languages CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/texts/*)
foreach(language ${languages})
  cmake_path(GET language FILENAME name)
  list(APPEND texts ${CONTENT}/Texts/Texts_${name}.txt)
  add_custom_command(OUTPUT ${CONTENT}/Texts/Texts_${name}.txt
    COMMAND gamedata texts ${language} ${CONTENT}/Texts/Texts_${name}.txt ${english} DEPENDS gamedata ${parts} VERBATIM)
endforeach()
if(world)  # ./test content reports errors in all this data.
  add_custom_target(content_test DEPENDS gamedata ${world} ${texts})
  add_test(NAME content COMMAND gamedata check ${world} ${languages} ${PROJECT_SOURCE_DIR}/content/Prefabs/Snd/BattleSoundDefs.json)
  add_test(NAME content_packages COMMAND ${PROJECT_SOURCE_DIR}/tools/check_node_version ${NPM})
endif()

add_custom_target(content ALL DEPENDS ${drawings} ${fonts} ${sounds} ${world} ${texts})
