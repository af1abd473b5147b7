#include "draw-pictures/VectorPicture.h"
#include "engine/base/Errors.h"
#include "support/Testing.h"

using namespace engine;

namespace {

VectorPicture Parse(const std::string& body) {
    return VectorPicture::From(
        XmlDocument::Parse("<svg viewBox='0 0 40 40' data-seconds='4'>" + body + "</svg>", "drawing"));
}
// The colour at a place of the drawing, as "c9304a" or with its alpha "c9304a80".
std::string ColorAt(const std::string& body, int x, int y, float seconds = 0) {
    Picture picture = Parse(body).Draw(80, 80, seconds);
    const uint8_t* pixel = &picture.rgba[size_t((79 - y * 2) * 80 + x * 2) * 4];
    char text[9];
    snprintf(text, sizeof text, "%02x%02x%02x%02x", pixel[0], pixel[1], pixel[2], pixel[3]);
    if (pixel[3] == 0) return "clear";
    return std::string(text, pixel[3] == 255 ? 6 : 8);
}

}  // namespace

TEST(Drawings, LookAsInAnyDrawingProgram) {
    const std::string gradient =
        "<defs><linearGradient id='g'><stop offset='0' stop-color='#000000'/>"
        "<stop offset='1' stop-color='#ffffff'/></linearGradient><clipPath id='c'><circle cx='20' cy='20' r='9'/>"
        "</clipPath></defs>";
    struct {
        const char* what;
        std::string body;
        int x, y;
        const char* color;
        float seconds = 0;
    } cases[] = {
        {"y goes down", "<rect width='40' height='10' fill='#ff0000'/>", 5, 5, "ff0000"},
        {"outside", "<rect width='40' height='10'/>", 5, 12, "clear"},
        {"relative steps, one letter for many", "<path d='m5 5 10 0 0 10-10 0z'/>", 10, 10, "000000"},
        {"numbers without gaps", "<path d='M.5.5h20.5v20h-20z'/>", 19, 19, "000000"},
        {"the large arc", "<path d='M20 5A15 15 0 1 1 5 20L20 20z'/>", 28, 28, "000000"},
        {"the small arc", "<path d='M20 5A15 15 0 0 0 5 20L20 20z'/>", 28, 28, "clear"},
        {"flags may stick together", "<path d='M20 5A15 15 0 115 20L20 20z'/>", 28, 28, "000000"},
        {"smooth curves go on", "<path d='M0 20C0 10 10 10 10 20S20 30 20 20z'/>", 15, 23, "000000"},
        {"holes", "<path fill-rule='evenodd' d='M0 0h40v40H0zM10 10h20v20H10z'/>", 20, 20, "clear"},
        {"no holes", "<path d='M0 0h40v40H0zM10 10h20v20H10z'/>", 20, 20, "000000"},
        {"a line", "<path d='M0 20h40' stroke='#00ff00' stroke-width='4' fill='none'/>", 20, 21, "00ff00"},
        {"a dot", "<path d='M20 20h.001' stroke='#00ff00' stroke-width='8' stroke-linecap='round'/>", 22, 20, "00ff00"},
        {"a ring too small to be one", "<circle cx='20' cy='20' r='.001' stroke='#00ff00' stroke-width='8'/>", 30, 20,
         "clear"},
        {"a dashed line", "<path d='M0 20h40' stroke='#00ff00' stroke-width='4' stroke-dasharray='8 8'/>", 12, 20,
         "clear"},
        {"what a group says holds inside",
         "<g fill='#0000ff' transform='translate(20 0)'><rect width='9' height='9'/></g>", 24, 4, "0000ff"},
        {"transforms go from right to left", "<rect width='4' height='4' transform='translate(10 10) scale(5)'/>", 28,
         28, "000000"},
        {"turning about a point", "<rect x='30' width='9' height='9' transform='rotate(90 20 20)'/>", 35, 35, "000000"},
        {"a gradient", gradient + "<rect width='40' height='40' fill='url(#g)'/>", 20, 9, "818181"},
        {"a clip", gradient + "<rect width='40' height='40' clip-path='url(#c)'/>", 5, 20, "clear"},
        {"the opacity of a group", "<g opacity='0.5'><rect width='40' height='40'/><rect width='40' height='40'/></g>",
         9, 9, "00000080"},
        {"multiply",
         "<rect width='40' height='40' fill='#ff8080'/><rect width='40' height='40' fill='#80ff80' "
         "style='mix-blend-mode:multiply'/>",
         9, 9, "808040"},
        {"a shadow is soft", "<rect x='10' y='10' width='20' height='20' style='filter:blur(3px)'/>", 10, 20,
         "00000087"},
        {"half way",
         "<rect width='8' height='40'><animateTransform attributeName='transform' type='translate' "
         "values='0 0;32 0' dur='4s'/></rect>",
         19, 20, "000000", 2},
        {"then it vanishes",
         "<rect width='40' height='40'><animate attributeName='opacity' values='1;0' keyTimes='0;0.5' "
         "dur='4s'/></rect>",
         19, 20, "clear", 3},
    };
    for (auto& one : cases) EXPECT_EQ(ColorAt(one.body, one.x, one.y, one.seconds), one.color) << one.what;
}

TEST(Drawings, WhatWeCantDrawIsToldWithItsPlace) {
    for (const char* body : {"<path d='M0 0 Q 3'/>", "<ellipsis/>", "<rect fill='url(#none)'/>",
                             "<rect fill='reddish'/>", "<rect transform='twist(3)'/>", "<g style='filter:sepia()'/>"}) {
        try {
            Parse(body).Draw(8, 8);
            ADD_FAILURE() << body;
        } catch (const FormatError& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with("drawing:1: ")) << error.what();
        }
    }
}
