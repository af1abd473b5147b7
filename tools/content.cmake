# What the game ships or the asset host serves but nobody writes by hand: databases, sprites, pictures, sounds.

# The databases that the asset host serves, from the designers' data sheets.
file(READ ${CMAKE_SOURCE_DIR}/content/settings.json SETTINGS)
string(JSON DATABASE_VERSION GET "${SETTINGS}" Build EditorDatabaseVersion)
file(GLOB SHEETS CONFIGURE_DEPENDS "${CMAKE_SOURCE_DIR}/content/sheets/*.csv")
set(ASSETS ${CMAKE_BINARY_DIR}/assets)
add_custom_command(OUTPUT ${ASSETS}/appdb/${DATABASE_VERSION}/app.db
    ${ASSETS}/appdb/${DATABASE_VERSION}/en/language.db ${ASSETS}/appdb/${DATABASE_VERSION}/zh-TW/language.db
    COMMAND build-content ${CMAKE_SOURCE_DIR}/content/sheets ${ASSETS} --version ${DATABASE_VERSION}
    DEPENDS build-content ${SHEETS} ${CMAKE_BINARY_DIR}/wardrobe.txt
    COMMENT "Building the catalogue and the languages" VERBATIM)
add_custom_target(databases DEPENDS ${ASSETS}/appdb/${DATABASE_VERSION}/app.db)
add_dependencies(content databases)

# All sprites in one texture, from drawings. It is drawn anew when a drawing or its tool changes, not with every build.
set(MADE ${CMAKE_BINARY_DIR}/content)
set(SPRITE_FOLDERS ${CMAKE_SOURCE_DIR}/content/icons ${CMAKE_SOURCE_DIR}/content/style/frames)
file(GLOB_RECURSE DRAWINGS CONFIGURE_DEPENDS content/icons/*.svg content/style/frames/*.svg tools/draw-pictures/*)
add_custom_command(OUTPUT ${MADE}/sprites/main.xml ${MADE}/sprites/main.png
    COMMAND draw-pictures atlas ${MADE}/sprites/main.xml ${SPRITE_FOLDERS}
    DEPENDS ${DRAWINGS} COMMENT "Drawing the sprites" VERBATIM)
add_custom_target(sprites DEPENDS ${MADE}/sprites/main.xml)

# Pictures of screens and catalogue, for the asset host.
file(GLOB_RECURSE PICTURES CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content/pictures content/pictures/*.svg)
file(GLOB PICTURE_TOOL CONFIGURE_DEPENDS tools/draw-pictures/*)
list(TRANSFORM PICTURES PREPEND ${CMAKE_SOURCE_DIR}/content/pictures/ OUTPUT_VARIABLE ALL_PICTURES)
set(MADE_PICTURES)
foreach(picture ${PICTURES})
    set(drawing ${CMAKE_SOURCE_DIR}/content/pictures/${picture})
    file(STRINGS ${drawing} others REGEX "<image")
    set(parts)
    if(others)
        set(parts ${ALL_PICTURES})
    endif()
    set(endings etc2.pvr)
    file(STRINGS ${drawing} film REGEX "data-seconds")
    if(film)
        set(endings m4v)
    endif()
    if(picture STREQUAL "Others/Studio.svg")
        set(endings png)  # packed for the chip, its soft light has stripes
    endif()
    if(picture MATCHES "^MetaCategory/")
        list(APPEND endings png)  # requirements name these
    endif()
    foreach(ending ${endings})
        string(REGEX REPLACE "svg$" "${ending}" made "Images/2x/${picture}")
        add_custom_command(OUTPUT ${ASSETS}/${made}
            COMMAND draw-pictures picture ${drawing} ${ASSETS}/${made}
            DEPENDS ${drawing} ${parts} ${PICTURE_TOOL} COMMENT "Drawing ${picture}" VERBATIM)
        list(APPEND MADE_PICTURES ${ASSETS}/${made})
    endforeach()
endforeach()
add_custom_target(pictures DEPENDS ${MADE_PICTURES})

# The avatar and all that she wears. What hasn't changed is kept, so this takes a moment after the first time.
file(GLOB WARDROBE_MAKER CONFIGURE_DEPENDS tools/make-wardrobe/*)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/wardrobe.txt
    COMMAND ${CMAKE_SOURCE_DIR}/tools/make-wardrobe/make.sh $<TARGET_FILE:make-wardrobe> ${CMAKE_SOURCE_DIR} ${ASSETS}
    DEPENDS make-wardrobe ${WARDROBE_MAKER} ${CMAKE_SOURCE_DIR}/content/wardrobe.csv
    COMMENT "Dressing the avatar" USES_TERMINAL VERBATIM)
add_custom_target(wardrobe DEPENDS ${CMAKE_BINARY_DIR}/wardrobe.txt)

# The local server's players, photographed in what they wear: in shares, since a photo takes one core. Programs change
# with every build, their photos don't.
set(LOOKS)
foreach(share RANGE 15)
    set(looks ${CMAKE_BINARY_DIR}/looks/${share}.txt)
    add_custom_command(OUTPUT ${looks}
        COMMAND photograph-rivals ${share} 16 ${looks}
        DEPENDS databases sprites pictures wardrobe ${SHEETS} ${MADE_PICTURES} ${CMAKE_BINARY_DIR}/wardrobe.txt
            ${CMAKE_SOURCE_DIR}/tools/local-server/Dice.h ${CMAKE_SOURCE_DIR}/tools/local-server/Entries.cpp
            ${CMAKE_SOURCE_DIR}/src/services/RequirementCheck.h
            ${CMAKE_SOURCE_DIR}/content/server/players.json ${CMAKE_SOURCE_DIR}/tools/photograph-rivals.cpp
            ${CMAKE_SOURCE_DIR}/tools/local-server/Wardrobe.cpp
        COMMENT "Photographing the rivals" VERBATIM)
    list(APPEND LOOKS ${looks})
endforeach()
add_custom_target(rivals DEPENDS ${LOOKS})

# What the app package brings along of all that the asset host has: the sheet InitialBundle decides.
add_custom_command(OUTPUT ${MADE}/InitialBundle.txt
    COMMAND pack-bundle ${CMAKE_SOURCE_DIR}/content/sheets ${ASSETS} ${ASSETS}/appdb/${DATABASE_VERSION}/app.db
        ${MADE}/StreamingAssets/InitialBundle ${MADE}/InitialBundle.txt
    DEPENDS pack-bundle ${ASSETS}/appdb/${DATABASE_VERSION}/app.db ${MADE_PICTURES} wardrobe
        "${CMAKE_SOURCE_DIR}/content/sheets/KVS Balancing - InitialBundle.csv"
    DEPFILE ${MADE}/InitialBundle.txt.d COMMENT "Packing what the app brings along" VERBATIM)
add_custom_target(bundle DEPENDS ${MADE}/InitialBundle.txt)

# The sounds and the music, from their scores.
file(GLOB SOUND_SOURCES CONFIGURE_DEPENDS content/sounds/*.xml tools/make-sounds/*)
add_custom_command(OUTPUT ${MADE}/sounds/BackgroundMusic.ogg
    COMMAND make-sounds ${CMAKE_SOURCE_DIR}/content/sounds/sounds.xml ${MADE}/sounds
    DEPENDS ${SOUND_SOURCES} COMMENT "Playing the sounds" VERBATIM)
add_custom_target(sounds DEPENDS ${MADE}/sounds/BackgroundMusic.ogg)
add_dependencies(content sprites pictures wardrobe rivals bundle sounds)
