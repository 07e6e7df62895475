/*
 * Draws depths as seen from the lamp into a texture, which mesh shaders then compare with their
 * own depth. The order is Begin(), the drawing of the meshes, End(), then SetUniforms() for
 * programs that read the map. Between maps, the texture stays bound to its reserved unit.
 */
#include "engine/drawing/ShadowMap.h"

#include <algorithm>

namespace Engine {

ShadowMap::~ShadowMap() {
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &texture);
}

void ShadowMap::Begin(const View& lamp, const ShadowSettings& newSettings) {
    settings = newSettings;
    // Works on the reserved unit, so that the textures bound to other units stay as they are.
    glActiveTexture(GL_TEXTURE0 + Unit);
    // True on the first call, as side starts at 0, and whenever the settings change the size.
    // Storage from glTexStorage2D can't be resized, so a new texture is needed.
    if (side != settings.Side()) {
        side = settings.Side();
        glDeleteTextures(1, &texture);
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, side, side);
        // Makes a lookup return the result of a comparison instead of a depth, as sampler2DShadow
        // requires.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (const GLenum edge : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, edge, GL_CLAMP_TO_EDGE);
        if (!framebuffer) glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
        constexpr GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    glBindTexture(GL_TEXTURE_2D, 0); // it must not be read while it is drawn into
    glActiveTexture(GL_TEXTURE0);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, side, side);
    glScissor(0, 0, side, side);
    // glClear obeys the depth mask and the scissor, so both are set before it.
    glDepthMask(true);
    glClear(GL_DEPTH_BUFFER_BIT);
    // Keeps surfaces from throwing shadows on themselves.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);

    // Adding the row of w before halving does the shift: with w = 1, x = -1 becomes 0 and x = 1
    // becomes 1.
    lamp.ClipMatrix(worldToMap);
    // Clip space goes from -1 to 1, the map from 0 to 1.
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row)
            worldToMap[column * 4 + row] = 0.5f * (worldToMap[column * 4 + row] + worldToMap[column * 4 + 3]);
    // Takes the wider side of a pixel. A half height of 10 with aspect 1 and 1024 pixels gives 20
    // / 1024, about 0.02.
    pixelSize = 2 * lamp.halfHeight * std::max(lamp.aspect, 1.0f) / float(side);
}

// Leaves the framebuffer, viewport and scissor of the map set, so whatever is drawn next must
// choose its own target.
void ShadowMap::End() const {
    glDisable(GL_POLYGON_OFFSET_FILL);
    glActiveTexture(GL_TEXTURE0 + Unit);
    glBindTexture(GL_TEXTURE_2D, texture);
    glActiveTexture(GL_TEXTURE0);
}

// The program must be in use already, as glUniform acts on the current one. The blur radius is
// three quarters of a map pixel.
void ShadowMap::SetUniforms(const Program& program) const {
    glUniformMatrix4fv(program.shadowPlace, 1, GL_FALSE, worldToMap);
    const bool isSoft = settings.ShadowQuality == ShadowSettings::Quality::Soft;
    glUniform4f(program.shadowLook, settings.ShadowStrength, isSoft ? 0.75f / float(side) : 0, pixelSize,
                settings.ShadowDistance);
}

} // namespace Engine
