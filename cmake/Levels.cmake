# Simulates players to measure how hard a board is. assets/levels/design/levels.py builds and runs it.
add_executable(levels-play EXCLUDE_FROM_ALL assets/levels/design/play.cpp ${LAYERS})
target_link_libraries(levels-play PRIVATE Game)
target_precompile_headers(levels-play REUSE_FROM Game)
