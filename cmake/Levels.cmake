# Plays boards as people do, for those who design levels; assets/levels/design/levels.py builds it when it needs it.
add_executable(levels-play EXCLUDE_FROM_ALL assets/levels/design/play.cpp ${FLOORS})
target_link_libraries(levels-play PRIVATE Game)
target_precompile_headers(levels-play REUSE_FROM Game)
