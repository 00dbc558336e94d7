/*
 * Wraps the OpenGL ES calls for textures, framebuffers and shader programs. A target is a sheet
 * with a framebuffer around it, and each program joins the same vertex shader with its own pixel
 * code, so that Batch can feed them all alike. The structs only carry ids: copies share one
 * object, and nothing is released until it is freed explicitly. What these functions bind stays
 * bound, so callers must bind again what they need.
 */
#include "device/render/Gl.h"

#include <stdexcept>

#include "base/Errors.h"

namespace tilvora::gl {

namespace {

// The locations must match the fields that the Batch constructor sets. `size` holds the scale in
// xy and the shift in zw. The version must be on the very first line of the source.
constexpr const char* CORNERS = R"(#version 300 es
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 on;
layout(location = 2) in vec4 colour;
uniform vec4 size;
out vec2 uv;
out vec4 tint;
void main() {
    gl_Position = vec4(place * size.xy + size.zw, 0.0, 1.0);
    uv = on;
    tint = colour;
})";

constexpr const char* PIXEL_HEAD = R"(#version 300 es
precision mediump float;
in highp vec2 uv;
in vec4 tint;
out vec4 o;
uniform sampler2D s;
uniform vec4 a, b;
)";

// Throws with the device's own message, of which at most 1023 characters fit.
GLuint compile(GLenum kind, const std::string& text) {
    const GLuint shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint isFine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
    if (isFine) return shader;
    char log[1024] = "";
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    throw std::runtime_error(std::string("The graphics device refuses a shader: ") + log);
}

}  // namespace

Sheet makeSheet(int width, int height) {
    Sheet sheet{0, width, height};
    glGenTextures(1, &sheet.id);
    glBindTexture(GL_TEXTURE_2D, sheet.id);
    // The default filter expects smaller copies of the texture, which are not made here; without
    // this line it would be incomplete and read as black.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Keeps the smoothing at an edge from mixing in pixels of the opposite one.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Only reserves the memory; its content is undefined until something is uploaded or cleared.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    return sheet;
}

// OpenGL ignores the id 0, so freeing a sheet twice or one never made does nothing.
void freeSheet(Sheet& sheet) {
    glDeleteTextures(1, &sheet.id);
    sheet = {};
}

// The bitmap must fit inside the sheet at this place, or OpenGL reports an error and copies
// nothing.
void upload(const Sheet& sheet, int x, int y, const Bitmap& bitmap) {
    glBindTexture(GL_TEXTURE_2D, sheet.id);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, bitmap.width, bitmap.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    bitmap.pixels.data());
}

// Leaves the new framebuffer bound. An incomplete one is reported but still returned.
Target makeTarget(int width, int height) {
    Target target;
    target.sheet = makeSheet(width, height);
    glGenFramebuffers(1, &target.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.sheet.id, 0);
    // The picture goes on without what would be drawn there.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        errors().report({.name = "Graphics",
                         .text = "The device has no room to draw " + std::to_string(width) + "x" +
                                 std::to_string(height) + " pixels"});
    return target;
}

void freeTarget(Target& target) {
    glDeleteFramebuffers(1, &target.frame);
    freeSheet(target.sheet);
    target = {};
}

Program makeProgram(const std::string& body) {
    const GLuint id = glCreateProgram();
    const GLuint corners = compile(GL_VERTEX_SHADER, CORNERS), pixels = compile(GL_FRAGMENT_SHADER, PIXEL_HEAD + body);
    glAttachShader(id, corners);
    glAttachShader(id, pixels);
    glLinkProgram(id);
    // Only marks the shaders: they live on while attached and go with the program.
    glDeleteShader(corners);
    glDeleteShader(pixels);
    GLint isFine = 0;
    glGetProgramiv(id, GL_LINK_STATUS, &isFine);
    if (!isFine) throw std::runtime_error("The graphics device cannot link a shader");
    // A value that the body doesn't use has the place -1, and setting it does nothing.
    return {id, glGetUniformLocation(id, "size"), glGetUniformLocation(id, "a"), glGetUniformLocation(id, "b")};
}

}  // namespace tilvora::gl
