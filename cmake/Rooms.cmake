# A room is one folder below src/: a library without widgets and, where it has
# a windows/ folder, a second one that may use them. src/CMakeLists.txt has their order.

# rankora_room(name [LINKS libraries...] [WINDOWS_LINKS libraries...])
function(rankora_room name)
    cmake_parse_arguments(ROOM "" "" "LINKS;WINDOWS_LINKS" ${ARGN})
    rankora_check_includes(${name})
    rankora_library(${name} ${name} . core Qt6::Core Qt6::Network ${ROOM_LINKS})
    if(TARGET ${name})
        rankora_check_links(${name})
        list(APPEND ROOM_WINDOWS_LINKS ${name})
    endif()
    rankora_library(${name}_windows ${name} windows widgets Qt6::Widgets ${ROOM_WINDOWS_LINKS})
endfunction()

# rankora_widget_room(name [LINKS libraries...]): widgets only, so one library.
function(rankora_widget_room name)
    cmake_parse_arguments(ROOM "" "" "LINKS" ${ARGN})
    rankora_check_includes(${name})
    rankora_library(${name} ${name} . widgets Qt6::Widgets ${ROOM_LINKS})
endfunction()

# What ./run builds and cmake --install installs: the programs, their libraries and their data.
add_custom_target(programs)

# rankora_program(name [LINKS libraries...]), from name.cpp
function(rankora_program name)
    cmake_parse_arguments(PROGRAM "" "" "LINKS" ${ARGN})
    add_executable(${name} ${name}.cpp)
    target_link_libraries(${name} PRIVATE ${PROGRAM_LINKS})
    add_dependencies(${name} shipped_data report_templates)
    add_dependencies(programs ${name})
    # Our shared libraries are found from the program's own place, so any prefix will do.
    file(RELATIVE_PATH libraries ${CMAKE_INSTALL_FULL_BINDIR} ${CMAKE_INSTALL_FULL_LIBDIR})
    set_target_properties(${name} PROPERTIES INSTALL_RPATH $ORIGIN/${libraries})
    install(TARGETS ${name})
endfunction()

# rankora_shared_library(name room [HEADERS files...]): a room's logic as an installed library for
# other programs. It exports what the room marks with Q_DECL_EXPORT and nothing of the rooms below.
# The headers, named as they are included, are installed below include/rankora.
function(rankora_shared_library name room)
    cmake_parse_arguments(LIBRARY "" "" "HEADERS" ${ARGN})
    set_target_properties(${room} PROPERTIES CXX_VISIBILITY_PRESET hidden)
    add_library(${name} SHARED ${PROJECT_BINARY_DIR}/Empty.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF SOVERSION ${PROJECT_VERSION_MAJOR}
        LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/lib)
    target_include_directories(${name} INTERFACE ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${room}> INTERFACE Qt6::Core)
    set(others ${RANKORA_ROOMS})
    list(REMOVE_ITEM others ${room})
    # An option for each: given a list, mold 1.10 takes memory without end.
    list(TRANSFORM others REPLACE ".+" "LINKER:--exclude-libs=lib\\0.a")
    target_link_options(${name} PRIVATE ${others} LINKER:--no-undefined)
    add_dependencies(programs ${name})
    install(TARGETS ${name})
    foreach(header ${LIBRARY_HEADERS})
        get_filename_component(folder ${header} DIRECTORY)
        install(FILES ${PROJECT_SOURCE_DIR}/src/${header} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/rankora/${folder})
    endforeach()
endfunction()

# rankora_tests(room [LINKS libraries...]): every *Test.cpp of the folder is a
# test program of its own; the other files are shared by them.
function(rankora_tests room)
    cmake_parse_arguments(TESTS "" "" "LINKS" ${ARGN})
    file(GLOB tests CONFIGURE_DEPENDS *Test.cpp)
    file(GLOB shared CONFIGURE_DEPENDS *.cpp *.h)
    list(FILTER shared EXCLUDE REGEX "Test\\.cpp$")
    foreach(source ${tests})
        get_filename_component(test ${source} NAME_WE)
        add_executable(${room}_${test} ${source} ${shared})
        target_link_libraries(${room}_${test} PRIVATE test_support ${TESTS_LINKS} Qt6::Test)
        rankora_precompile(${room}_${test} core)
        add_dependencies(${room}_${test} KVDnsCli shipped_data report_templates)
        add_test(NAME ${room}.${test} COMMAND ${room}_${test})
        set_tests_properties(${room}.${test} PROPERTIES ENVIRONMENT QT_QPA_PLATFORM=offscreen TIMEOUT 300)
    endforeach()
endfunction()

# The library of one of a room's folders, if that holds any sources.
function(rankora_library target room folder precompiled)
    get_filename_component(folder ${folder} ABSOLUTE)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
    if(NOT sources)
        return()
    endif()
    foreach(link ${ARGN})
        if(NOT TARGET ${link})
            message(FATAL_ERROR "${target} links ${link}, which does not stand below it.")
        endif()
    endforeach()
    add_library(${target} STATIC ${sources})
    rankora_watch_headers(${target} "${sources}")
    set_target_properties(${target} PROPERTIES LINKER_LANGUAGE CXX)
    target_include_directories(${target} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${target} PUBLIC ${ARGN})
    rankora_precompile(${target} ${precompiled})
    add_dependencies(${target} ${room}_includes)
endfunction()

# In a built folder Ninja looks for Q_OBJECT only in the headers that it knows: a changed
# list makes it look again.
function(rankora_watch_headers target sources)
    if(NOT "${sources}" STREQUAL "${${target}_SOURCES}")
        file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
        set(${target}_SOURCES "${sources}" CACHE INTERNAL "")
    endif()
endfunction()

# An include from a higher room fails the build here.
function(rankora_check_includes room)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
    set(script ${PROJECT_SOURCE_DIR}/cmake/CheckIncludes.cmake)
    list(JOIN RANKORA_ROOMS "," rooms)
    add_custom_command(OUTPUT includes.checked VERBATIM
        COMMAND ${CMAKE_COMMAND} -DFOLDER=${CMAKE_CURRENT_SOURCE_DIR} -DROOMS=${rooms} -P ${script}
        COMMAND ${CMAKE_COMMAND} -E touch includes.checked
        DEPENDS ${sources} ${script}
        COMMENT "Checking the includes of ${room}")
    add_custom_target(${room}_includes DEPENDS includes.checked)
endfunction()

# Links an empty program with the whole library: a call to widgets, or to a
# room above, fails the build here.
function(rankora_check_links name)
    set(check ${name}_links)
    add_executable(${check} ${PROJECT_BINARY_DIR}/EmptyMain.cpp)
    set_target_properties(${check} PROPERTIES AUTOMOC OFF RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/links)
    target_link_libraries(${check} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${name}>)
endfunction()

file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/EmptyMain.cpp CONTENT "int main() {}\n")
