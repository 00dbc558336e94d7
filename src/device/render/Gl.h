#pragma once

#include <GLES3/gl3.h>

#include <string>

#include "device/Bitmap.h"

namespace tilvora::gl {

/// Pixels on the graphics device.
struct Sheet {
    GLuint id = 0;
    int width = 0, height = 0;
};
Sheet makeSheet(int width, int height);
void freeSheet(Sheet& sheet);
void upload(const Sheet& sheet, int x, int y, const Bitmap& bitmap);

/// A sheet that can be drawn into. Its first row is the top one, as in bitmaps.
struct Target {
    GLuint frame = 0;
    Sheet sheet;
};
Target makeTarget(int width, int height);
void freeTarget(Target& target);

struct Program {
    GLuint id = 0;
    GLint size = -1, a = -1, b = -1;  // places of its values
};
/// `body` fills `vec4 o` from `sampler2D s`, `vec2 uv` and `vec4 tint`.
Program makeProgram(const std::string& body);

}  // namespace tilvora::gl
