# What `cmake --install` lays down beside the program and its modules: the icon, and the entry by which the desktop
# starts the program and hands it addresses of our scheme.
set(logo ${CMAKE_SOURCE_DIR}/resources/pictures/whole/About_logo.svg)
set(catalogue ${CMAKE_SOURCE_DIR}/resources/pictures/catalogue.txt)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${logo})
file(STRINGS ${catalogue} blue REGEX "^color blue ")
string(REGEX MATCH "#[0-9a-f]+" blue "${blue}")
file(READ ${logo} icon)
string(REPLACE currentColor ${blue} icon "${icon}")
file(CONFIGURE OUTPUT yarrowenw.svg CONTENT "${icon}")

install(TARGETS yarrowenw DESTINATION bin)
install(FILES ${CMAKE_BINARY_DIR}/yarrowenw.svg DESTINATION share/icons/hicolor/scalable/apps)
install(FILES docs/site-settings.md DESTINATION share/doc/yarrowenw)
# The entry names the program by its whole path, and the prefix may be chosen as late as this.
install(CODE "set(template \"${CMAKE_SOURCE_DIR}/cmake/yarrowenw.desktop.in\")")
install(CODE [[
  get_filename_component(prefix "${CMAKE_INSTALL_PREFIX}" ABSOLUTE)
  set(program "${prefix}/bin/yarrowenw")
  if(program MATCHES "[ '<>~|&;*?#()]")  # only where it has to be: xdg-open takes the quotes for part of the name
    set(program "\"${program}\"")
  endif()
  set(applications "${prefix}/share/applications")
  message(STATUS "Installing: $ENV{DESTDIR}${applications}/yarrowenw.desktop")
  configure_file("${template}" "$ENV{DESTDIR}${applications}/yarrowenw.desktop" @ONLY NO_SOURCE_PERMISSIONS)
  list(APPEND CMAKE_INSTALL_MANIFEST_FILES "${applications}/yarrowenw.desktop")
  if("$ENV{DESTDIR}" STREQUAL "")  # a package leaves this to the machine that it is unpacked on
    execute_process(COMMAND update-desktop-database -q "${applications}")
  endif()
]])
