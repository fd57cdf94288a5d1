# Draws the models that tests/gallery/ names: build/test/gallery FOLDER [NAME …]
file(GLOB GALLERY_SOURCES CONFIGURE_DEPENDS tests/gallery/*.cpp)
add_executable(gallery tests/tools/gallery.cpp tests/support/picture.cpp ${GALLERY_SOURCES} $<TARGET_OBJECTS:game>)
target_include_directories(gallery PRIVATE tests platform src)
target_compile_definitions(gallery PRIVATE KESTOVA_PROJECT_DIR="${CMAKE_SOURCE_DIR}/project")
target_link_libraries(gallery PRIVATE engine)
if(KESTOVA_PCH)
	target_precompile_headers(gallery PRIVATE ${COMMON_HEADERS})
endif()
