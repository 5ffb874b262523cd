# Generates the content that nobody writes by hand, such as images, bodies, sounds and fonts, in build/content. The
# icons and fonts come from the packages in content/package.json, which are installed in the build folder and never
# committed.
find_program(NPM npm REQUIRED)
set(CONTENT ${PROJECT_BINARY_DIR}/content)
set(PACKAGES ${PROJECT_BINARY_DIR}/packages)
set(RUN_CACHED ${PROJECT_SOURCE_DIR}/tools/run_cached)  # Reuses earlier results for the same inputs.
set(LOCK ${PROJECT_SOURCE_DIR}/content/package-lock.json)

# generator(make_sound USES base): defines a program that generates content. The generated files depend on a copy of the
# program in build/generators. The copy is replaced only if the program itself has changed, so most changes to shared
# code don't cause the content to be generated again.
function(generator name)
  program(${name} ${ARGN})
  # The program has to be the same in every kind of build.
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
  # Allows the linker to remove what generators don't use.
  target_compile_options(base PRIVATE -ffunction-sections -fdata-sections)
endif()

add_custom_command(OUTPUT ${PACKAGES}/installed
  COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/content/package.json ${LOCK} ${PACKAGES}
  COMMAND ${CMAKE_COMMAND} -E chdir ${PACKAGES} ${NPM} ci --include=optional --ignore-scripts --loglevel=error --no-audit --no-fund --no-update-notifier > ${PACKAGES}/npm.log
  COMMAND ${CMAKE_COMMAND} -E touch ${PACKAGES}/installed
  DEPENDS ${LOCK} ${PROJECT_SOURCE_DIR}/content/package.json
  COMMENT "Installing icons and fonts" VERBATIM)
file(MAKE_DIRECTORY ${PACKAGES})

# The icons that all images are drawn from: those of the packages and the game's own, which replace emoji of the same
# names.
set(ICONS ${PROJECT_BINARY_DIR}/icons)
find_program(NODE node REQUIRED)
file(GLOB shared CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/lib/*.js)
add_custom_command(OUTPUT ${ICONS}/fluent-emoji-flat/icons.json BYPRODUCTS ${ICONS}/game-icons/icons.json
  COMMAND ${CMAKE_COMMAND} -E env NODE_PATH=${PACKAGES}/node_modules ${NODE} ${PROJECT_SOURCE_DIR}/content/art_scripts/icons.js ${ICONS}
  DEPENDS ${PACKAGES}/installed ${PROJECT_SOURCE_DIR}/content/art_scripts/icons.js ${shared}
  COMMENT "Collecting icons" VERBATIM)

generator(pack_pictures USES base LIBS fmt::fmt PkgConfig::librsvg-2.0 PkgConfig::cairo PkgConfig::libzstd)
set(PACK_PICTURES ${PROJECT_BINARY_DIR}/generators/pack_pictures)
file(GLOB pictures CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/pictures/*.json ${PROJECT_SOURCE_DIR}/content/pictures/*.svg)
add_custom_command(OUTPUT ${CONTENT}/Drawings/pictures.json
  COMMAND ${PACK_PICTURES} ${PROJECT_SOURCE_DIR}/content/pictures ${ICONS} ${CONTENT}/Drawings/pictures.json
  DEPENDS ${PACK_PICTURES} ${ICONS}/fluent-emoji-flat/icons.json ${pictures}
  COMMENT "Drawing icons" VERBATIM)
set(drawings ${CONTENT}/Drawings/pictures.json)

# art_script(cast lib wardrobe): runs content/art_scripts/cast.js, which uses the folders `lib` and `wardrobe` next to
# it.
function(art_script name)
  set(sources ${PROJECT_SOURCE_DIR}/content/art_scripts/${name}.js)
  foreach(folder ${ARGN})
    file(GLOB scripts CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/${folder}/*)
    list(APPEND sources ${scripts})
  endforeach()
  add_custom_command(OUTPUT ${CONTENT}/Drawings/${name}.json
    COMMAND ${PROJECT_SOURCE_DIR}/tools/draw ${name} ${PROJECT_BINARY_DIR} ${ARGN}
    DEPENDS ${PACK_PICTURES} ${ICONS}/fluent-emoji-flat/icons.json ${sources} COMMENT "Drawing ${name}" VERBATIM)
  set(drawings ${drawings} ${CONTENT}/Drawings/${name}.json PARENT_SCOPE)
endfunction()
art_script(cast cast lib wardrobe)
art_script(effects effects lib cast wardrobe ../effects)
art_script(collection lib cast wardrobe)
art_script(fights lib cast wardrobe)
art_script(events lib cast wardrobe pieces)
art_script(quests lib cast wardrobe)
art_script(narrator narrator lib cast wardrobe)
art_script(home lib cast wardrobe)
art_script(logo lib cast wardrobe pieces)
art_script(rewards lib cast wardrobe pieces)
art_script(shop lib cast wardrobe portraits effects)
art_script(arena lib cast wardrobe)
art_script(ladder lib cast wardrobe)
art_script(portal lib cast wardrobe)
art_script(portraits lib cast wardrobe portraits effects)
art_script(taunts lib cast wardrobe pieces)
art_script(title lib cast wardrobe)
art_script(clans clans lib cast wardrobe pieces)

# Draws the battlefields, one for each script in content/art_scripts/places.
set(scenery)
file(GLOB scripts CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/places/*.js)
file(GLOB shared CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/lib/*.js)
foreach(script ${scripts})
  cmake_path(GET script STEM name)
  set(out ${CONTENT}/Drawings/places/${name})
  set(sources ${script} ${PROJECT_SOURCE_DIR}/content/art_scripts/place.js ${PROJECT_SOURCE_DIR}/content/art_scripts/pieces/${name}.js ${shared})
  list(APPEND scenery ${out}/pictures.json)
  add_custom_command(OUTPUT ${out}/pictures.json
    COMMAND ${RUN_CACHED} ${out} ${sources} ${LOCK} ${PACK_PICTURES} -- ${CMAKE_COMMAND} -E env NODE_PATH=${PACKAGES}/node_modules
            ${NODE} ${PROJECT_SOURCE_DIR}/content/art_scripts/place.js ${name} ${PROJECT_BINARY_DIR}/places/${name} ${PACK_PICTURES} ${ICONS} ${out}
    DEPENDS ${PACK_PICTURES} ${ICONS}/fluent-emoji-flat/icons.json ${sources} COMMENT "Drawing the battlefield ${name}" VERBATIM)
endforeach()

# Draws the regions of the world map, one for each script in content/art_scripts/regions.
file(GLOB scripts CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/regions/*.js)
file(GLOB shared CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/art_scripts/lib/*.js ${PROJECT_SOURCE_DIR}/content/art_scripts/pieces/*.js
     ${PROJECT_SOURCE_DIR}/content/art_scripts/cast/* ${PROJECT_SOURCE_DIR}/content/art_scripts/wardrobe/*.js)
foreach(script ${scripts})
  cmake_path(GET script STEM name)
  set(out ${CONTENT}/Drawings/map/${name})
  set(sources ${script} ${PROJECT_SOURCE_DIR}/content/art_scripts/region.js ${shared})
  list(APPEND scenery ${out}/pictures.json)
  add_custom_command(OUTPUT ${out}/pictures.json
    COMMAND ${RUN_CACHED} ${out} ${sources} ${LOCK} ${PACK_PICTURES} -- ${CMAKE_COMMAND} -E env NODE_PATH=${PACKAGES}/node_modules
            ${NODE} ${PROJECT_SOURCE_DIR}/content/art_scripts/region.js ${name} ${PROJECT_BINARY_DIR}/regions/${name} ${PACK_PICTURES} ${ICONS} ${out}
    DEPENDS ${PACK_PICTURES} ${ICONS}/fluent-emoji-flat/icons.json ${sources} COMMENT "Drawing the map region ${name}" VERBATIM)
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

# content/sounds/Sfx/ButtonClick.json becomes Audio/Sfx/ButtonClick.ogg, and so on.
generator(make_sound USES base LIBS fmt::fmt PkgConfig::sndfile PkgConfig::fluidsynth PkgConfig::libebur128)
set(MAKE_SOUND ${PROJECT_BINARY_DIR}/generators/make_sound)
set(sounds)
file(GLOB_RECURSE descriptions CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/content/sounds/*.json)
foreach(description ${descriptions})
  cmake_path(RELATIVE_PATH description BASE_DIRECTORY ${PROJECT_SOURCE_DIR}/content/sounds OUTPUT_VARIABLE name)
  cmake_path(REPLACE_EXTENSION name ogg)
  list(APPEND sounds ${CONTENT}/Audio/${name})
  add_custom_command(OUTPUT ${CONTENT}/Audio/${name}
    COMMAND ${RUN_CACHED} ${CONTENT}/Audio/${name} ${description} ${MAKE_SOUND} -- ${MAKE_SOUND} /usr/share/sounds/sf2/FluidR3_GM.sf2 ${description} ${CONTENT}/Audio/${name}
    DEPENDS ${MAKE_SOUND} ${description} COMMENT "Rendering the sound ${name}" VERBATIM)
endforeach()

# The world document and the text tables. Each is combined from all files of its folder: content/gamedata/**.json and
# content/texts/English/**.json. The folders are dependencies as well, so that deleted files are noticed.
set(world)
file(GLOB_RECURSE parts CONFIGURE_DEPENDS LIST_DIRECTORIES true ${PROJECT_SOURCE_DIR}/content/gamedata/*.json)
if(parts)
  set(world ${CONTENT}/Data/gamedb.json)
  add_custom_command(OUTPUT ${world} COMMAND gamedata build ${PROJECT_SOURCE_DIR}/content/gamedata ${world}
    DEPENDS gamedata ${parts} COMMENT "Merging the game database" VERBATIM)
endif()
set(texts)
set(english ${PROJECT_SOURCE_DIR}/content/texts/English)  # Used for texts that aren't translated yet.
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

add_custom_target(content ALL DEPENDS ${drawings} ${scenery} ${fonts} ${sounds} ${world} ${texts})
