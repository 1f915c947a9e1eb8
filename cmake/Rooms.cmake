# A room is one folder below src/: a library without widgets and, where it has
# a windows/ folder, a second one that may use them. Links say who may include whom.

# rankora_room(name [LINKS libraries...] [WINDOWS_LINKS libraries...])
function(rankora_room name)
    cmake_parse_arguments(ROOM "" "" "LINKS;WINDOWS_LINKS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
    if(sources)
        add_library(${name} STATIC ${sources})
        rankora_watch_headers(${name} "${sources}")
        set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
        target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
        target_link_libraries(${name} PUBLIC Qt6::Core Qt6::Network ${ROOM_LINKS})
        rankora_check_links(${name})
    endif()

    file(GLOB sources CONFIGURE_DEPENDS windows/*.cpp windows/*.h)
    if(sources)
        add_library(${name}_windows STATIC ${sources})
        rankora_watch_headers(${name}_windows "${sources}")
        set_target_properties(${name}_windows PROPERTIES LINKER_LANGUAGE CXX)
        target_include_directories(${name}_windows PUBLIC ${PROJECT_SOURCE_DIR}/src)
        target_link_libraries(${name}_windows PUBLIC Qt6::Widgets ${ROOM_WINDOWS_LINKS})
        if(TARGET ${name})
            target_link_libraries(${name}_windows PUBLIC ${name})
        endif()
    endif()
endfunction()

# In a built folder Ninja looks for Q_OBJECT only in the headers that it knows: a changed
# list makes it look again.
function(rankora_watch_headers target sources)
    if(NOT "${sources}" STREQUAL "${${target}_SOURCES}")
        file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
        set(${target}_SOURCES "${sources}" CACHE INTERNAL "")
    endif()
endfunction()

# Links an empty program with the whole library: a call to widgets, or to a
# room above, fails the build here.
function(rankora_check_links name)
    set(check ${name}_links)
    set(main ${PROJECT_BINARY_DIR}/EmptyMain.cpp)
    if(NOT EXISTS ${main})
        file(WRITE ${main} "int main() {}\n")
    endif()
    add_executable(${check} ${main})
    set_target_properties(${check} PROPERTIES AUTOMOC OFF RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/links)
    target_link_libraries(${check} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${name}>)
endfunction()

# rankora_tests(room [LINKS libraries...]): every *Test.cpp of the folder is a
# test program of its own; the other files are shared by them.
function(rankora_tests room)
    cmake_parse_arguments(TESTS "" "" "LINKS" ${ARGN})
    file(GLOB tests CONFIGURE_DEPENDS *Test.cpp)
    file(GLOB shared CONFIGURE_DEPENDS *.cpp *.h)
    list(REMOVE_ITEM shared ${tests})
    foreach(source ${tests})
        get_filename_component(test ${source} NAME_WE)
        add_executable(${room}_${test} ${source} ${shared})
        target_include_directories(${room}_${test} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
        target_link_libraries(${room}_${test} PRIVATE test_support ${TESTS_LINKS} Qt6::Test)
        add_test(NAME ${room}.${test} COMMAND ${room}_${test})
        set_tests_properties(${room}.${test} PROPERTIES ENVIRONMENT QT_QPA_PLATFORM=offscreen TIMEOUT 300)
    endforeach()
endfunction()
