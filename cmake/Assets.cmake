# Pictures are drawn from their SVG sources, once for all build folders.
set(PICTURES_FOLDER ${CMAKE_SOURCE_DIR}/build-pictures)
add_custom_target(pictures
  COMMAND ${CMAKE_SOURCE_DIR}/tools/draw-pictures ${CMAKE_SOURCE_DIR}/assets ${PICTURES_FOLDER}
  COMMENT "Drawing pictures that are new")
add_dependencies(street-kitchen pictures)

set_property(SOURCE src/Engine/Assets/Assets.cpp src/Engine/Graphics/Sprite.cpp APPEND PROPERTY COMPILE_DEFINITIONS
  ASSETS_FOLDER="${CMAKE_SOURCE_DIR}/assets" PICTURES_FOLDER="${PICTURES_FOLDER}")
