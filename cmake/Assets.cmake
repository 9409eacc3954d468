# Renders the SVG files of the assets to PNG files, which all build folders share.
set(PICTURES_FOLDER ${CMAKE_SOURCE_DIR}/build-pictures)
add_custom_target(pictures
  COMMAND ${CMAKE_SOURCE_DIR}/tools/draw-pictures ${CMAKE_SOURCE_DIR}/assets ${PICTURES_FOLDER}
  COMMENT "Rendering new and changed pictures")
add_dependencies(street-kitchen pictures)

set_property(SOURCE src/Engine/Assets/Assets.cpp src/Engine/Graphics/Sprite.cpp APPEND PROPERTY COMPILE_DEFINITIONS
  ASSETS_FOLDER="${CMAKE_SOURCE_DIR}/assets" PICTURES_FOLDER="${PICTURES_FOLDER}")
