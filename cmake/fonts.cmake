# Makes the game's fonts from Debian's, in the project's folder. Only Debian's own Python is sure to have the font tools.
set(FONT_DIR ${CMAKE_SOURCE_DIR}/project/assets/fonts)
add_custom_command(
	OUTPUT ${FONT_DIR}/NotoSans-Black.ttf ${FONT_DIR}/NotoSansArabic-Black.ttf ${FONT_DIR}/OFL.txt
	COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/tools/make_fonts.py ${FONT_DIR}
	DEPENDS ${CMAKE_SOURCE_DIR}/tools/make_fonts.py
	COMMENT "Making the fonts")
add_custom_target(fonts ALL DEPENDS ${FONT_DIR}/NotoSans-Black.ttf)
