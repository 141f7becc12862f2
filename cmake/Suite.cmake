# How every folder of the suite is built. A folder's CMakeLists.txt only says its name, what it uses
# and what it links; sources, tests and benchmarks are found by their names.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_COMPILE_OPTIONS_PIE "-fPIC") # programs share the libraries' precompiled headers
set(CMAKE_WINDOWS_EXPORT_ALL_SYMBOLS ON)
set(CMAKE_AUTOMOC ON)
set(CMAKE_AUTOGEN_VERBOSE OFF)

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2")

option(SUITE_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

if(NOT MSVC)
    add_compile_options(-Wall -Wextra -Werror -fpch-preprocess)
    # False alarms of this compiler inside std::variant, std::optional and QList at -O2.
    add_compile_options(-Wno-maybe-uninitialized -Wno-stringop-overflow -Wno-array-bounds -Wno-restrict)
endif()
add_compile_definitions(QT_NO_FOREACH)
if(SUITE_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer -g1 -O1)
    add_link_options(-fsanitize=address,undefined)
endif()

# The cache serves every checkout below one parent folder: paths are taken relative to that parent.
find_program(CCACHE ccache)
if(CCACHE)
    cmake_path(GET CMAKE_SOURCE_DIR PARENT_PATH suite_cache_base)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${suite_cache_base} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_MAXSIZE=20G ${CCACHE})
endif()

set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
set(CMAKE_INSTALL_RPATH "$ORIGIN/../lib/tavlo")

# Programs find their read-only data beside them: bin/../share/tavlo, installed or not.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/share)
file(CREATE_LINK ${CMAKE_SOURCE_DIR}/assets ${CMAKE_BINARY_DIR}/share/tavlo SYMBOLIC)

function(suite_folder name)
    if(EXISTS ${CMAKE_SOURCE_DIR}/${name}/CMakeLists.txt)
        add_subdirectory(${name})
    endif()
endfunction()

# One precompiled header for code without windows, one for code with them.
function(suite_pch name header)
    add_library(${name} OBJECT ${CMAKE_SOURCE_DIR}/cmake/empty.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF)
    target_link_libraries(${name} PRIVATE ${ARGN})
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/${header})
endfunction()

# suite_sources(OUT [folders...]): all sources below the current folder, or only below these folders of it,
# that are no tests, benchmarks or programs.
function(suite_sources out)
    suite_glob(all "${ARGN}" .cpp .h)
    list(FILTER all EXCLUDE REGEX "(_test|_bench|_main)\\.cpp$")
    set(${out} ${all} PARENT_SCOPE)
endfunction()

# The files below the current folder, or below some folders of it, with one of the endings.
function(suite_glob out folders)
    list(TRANSFORM folders PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
    if(NOT folders)
        set(folders ${CMAKE_CURRENT_SOURCE_DIR})
    endif()
    set(patterns)
    foreach(ending ${ARGN})
        list(TRANSFORM folders APPEND /*${ending} OUTPUT_VARIABLE more)
        list(APPEND patterns ${more})
    endforeach()
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${patterns})
    set(${out} ${found} PARENT_SCOPE)
endfunction()

function(suite_common_options target)
    target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR})
    suite_uses_widgets("${target}" widgets)
    if(widgets)
        target_precompile_headers(${target} REUSE_FROM pch_widgets)
    else()
        target_precompile_headers(${target} REUSE_FROM pch_core)
    endif()
endfunction()

# suite_library(NAME [OUTPUT file-name] [FOLDERS folders...] USES libraries...)
# FOLDERS limits it to some folders below the current one. Makes the shared library, and NAME_test and NAME_bench from the tests and benchmarks beside the sources.
function(suite_library name)
    cmake_parse_arguments(arg "" "OUTPUT" "USES;FOLDERS" ${ARGN})
    suite_sources(sources ${arg_FOLDERS})
    add_library(${name} SHARED ${sources})
    target_link_libraries(${name} PUBLIC ${arg_USES})
    if(arg_OUTPUT)
        set_target_properties(${name} PROPERTIES OUTPUT_NAME ${arg_OUTPUT})
    endif()
    suite_common_options(${name})
    install(TARGETS ${name} LIBRARY DESTINATION lib/tavlo NAMELINK_SKIP RUNTIME DESTINATION bin)
    suite_tests(${name} "${arg_FOLDERS}" ${name})
endfunction()

# suite_tests(NAME folders libraries...): the tests and benchmarks below the current folder, or only below these
# folders of it, as NAME_test and NAME_bench.
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
function(suite_tests name folders)
    suite_glob(tests "${folders}" _test.cpp)
    suite_glob(benches "${folders}" _bench.cpp)
    foreach(kind tests benches)
        if("${${kind}}" STREQUAL "")
            continue()
        endif()
        if("${kind}" STREQUAL "tests")
            set(target ${name}_test)
            add_executable(${target} ${tests} ${CMAKE_SOURCE_DIR}/tests/TestMain.cpp)
            target_link_libraries(${target} PRIVATE ${ARGN} GTest::gmock GTest::gtest)
            add_test(NAME ${name} COMMAND ${target})
            set_tests_properties(${name} PROPERTIES TIMEOUT 600 ENVIRONMENT
                "QT_QPA_PLATFORM=offscreen;LC_ALL=C.UTF-8;ASAN_OPTIONS=detect_leaks=0")
        else()
            set(target ${name}_bench)
            add_executable(${target} EXCLUDE_FROM_ALL ${benches} ${CMAKE_SOURCE_DIR}/tests/BenchMain.cpp)
            target_link_libraries(${target} PRIVATE ${ARGN} benchmark::benchmark)
        endif()
        target_link_libraries(${target} PRIVATE Qt6::Gui)
        target_compile_definitions(${target} PRIVATE SUITE_SOURCE="${CMAKE_SOURCE_DIR}")
        suite_uses_widgets("${target}" widgets)
        if(widgets)
            target_compile_definitions(${target} PRIVATE SUITE_WIDGETS)
        endif()
        suite_common_options(${target})
    endforeach()
endfunction()

# Whether one of the libraries, directly or through others of the suite, brings windows.
function(suite_uses_widgets libraries out)
    set(found FALSE)
    foreach(lib ${libraries})
        if(lib STREQUAL "Qt6::Widgets")
            set(found TRUE)
        elseif(TARGET ${lib} AND NOT lib MATCHES "::")
            get_target_property(more ${lib} LINK_LIBRARIES)
            suite_uses_widgets("${more}" inner)
            if(inner)
                set(found TRUE)
            endif()
        endif()
    endforeach()
    set(${out} ${found} PARENT_SCOPE)
endfunction()

# suite_program(NAME OUTPUT file-name [FOLDERS folders...] USES libraries...): like suite_library, with the folder's own *_main.cpp.
# The code behind main() is an object library, so that the tests reach it.
function(suite_program name)
    cmake_parse_arguments(arg "" "OUTPUT" "USES;FOLDERS" ${ARGN})
    suite_sources(sources ${arg_FOLDERS})
    add_library(${name}_code STATIC ${sources})
    target_link_libraries(${name}_code PUBLIC ${arg_USES})
    suite_common_options(${name}_code)
    suite_glob(mains "${arg_FOLDERS}" _main.cpp)
    add_executable(${name} ${mains})
    target_link_libraries(${name} PRIVATE ${name}_code)
    if(arg_OUTPUT)
        set_target_properties(${name} PROPERTIES OUTPUT_NAME ${arg_OUTPUT})
    endif()
    suite_common_options(${name})
    install(TARGETS ${name} RUNTIME DESTINATION bin)
    suite_tests(${name} "${arg_FOLDERS}" ${name}_code)
endfunction()
