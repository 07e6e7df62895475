/*
 * Finds out by trial what the graphics chip can do with a format: it makes a tiny texture,
 * attaches it to a framebuffer, and logs the outcome. A context of OpenGL must be current on the
 * calling thread.
 */
#include "engine/drawing/SupportedFormats.h"

#include "engine/app/Log.h"

#include <GLES3/gl3.h>

#include <string>

namespace Engine {

void SupportedFormats::LogSupportedFormats() {
    LogIsFormatSupported(GL_R8, "R8 unorm");
    LogIsFormatSupported(GL_R8_SNORM, "R8 snorm");
    LogIsFormatSupported(GL_R8UI, "R8 uint");
    LogIsFormatSupported(GL_R8I, "R8 sint");
}

void SupportedFormats::LogIsFormatSupported(unsigned format, const char* shortName) {
    while (glGetError() != GL_NO_ERROR) continue; // errors of earlier calls
    // Remembered so that the caller's framebuffer can be bound again after the test.
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    GLuint texture = 0, framebuffer = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, 4, 4);
    // An unsupported format makes glTexStorage2D() raise an error, which is why older errors had
    // to be removed first.
    const bool canSample = glGetError() == GL_NO_ERROR;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    // Without storage there is nothing to render into, so the framebuffer is not even asked.
    const bool canRender = canSample && glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &texture);
    const auto toText = [](bool can) { return can ? "True" : "False"; };
    Log::Message(std::string("FORMAT ") + shortName);
    Log::Message(std::string("     => Sample: ") + toText(canSample));
    Log::Message(std::string("     => Render: ") + toText(canRender));
}

} // namespace Engine
