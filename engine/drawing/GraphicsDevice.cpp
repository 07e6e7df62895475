#include "engine/drawing/GraphicsDevice.h"

#include "engine/app/Log.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Programs.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/ShadowMap.h"
#include "engine/drawing/Texture.h"

#include <EGL/egl.h>
#include <GLES2/gl2ext.h>
#include <GLES3/gl3.h>

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace Engine {

namespace {

using Stencil = Painter::Stencil;

/// As long as it is there, so is the graphics context, and what was made in it is to be released by hand.
struct ChipMemory {
    std::size_t bytes = 0; // of all textures
};

/// A texture that can be drawn with and into.
struct ChipTexture {
    ChipTexture(int width, int height, const std::shared_ptr<ChipMemory>& memory)
        : width(width), height(height), memory(memory) {
        glGenTextures(1, &name);
    }
    ChipTexture(const ChipTexture&) = delete;
    ChipTexture& operator=(const ChipTexture&) = delete;
    ~ChipTexture() {
        const auto lasting = memory.lock();
        if (!lasting) return; // went with its context
        lasting->bytes -= bytes;
        glDeleteTextures(1, &name);
        glDeleteRenderbuffers(1, &depth);
        glDeleteFramebuffers(1, &frame);
    }

    void Count(std::size_t more) {
        bytes += more;
        memory.lock()->bytes += more;
    }

    void MakeDrawable(bool smooth, const Texture::Surface& surface = {}) {
        stepsAreOld = surface.steps > 1;
        if (frame) return;
        glBindTexture(GL_TEXTURE_2D, name);
        if (!stepsAreOld) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
        GLint before = 0; // it may become drawable while another one is drawn into
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        if (surface.depthBits > 0) {
            const bool hasStencil = surface.depthBits > 16;
            glGenRenderbuffers(1, &depth);
            glBindRenderbuffer(GL_RENDERBUFFER, depth);
            glRenderbufferStorage(GL_RENDERBUFFER, hasStencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, width,
                                  height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
                                      GL_RENDERBUFFER, depth);
            Count(std::size_t(width) * std::size_t(height) * (hasStencil ? 4 : 2));
        }
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
            throw std::runtime_error("The graphics driver cannot draw into a picture of this kind");
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    }

    const int width, height;
    GLuint name = 0, depth = 0, frame = 0;
    std::size_t bytes = 0;
    bool stepsAreOld = false;      // it was drawn into since its smaller copies were made
    std::shared_ptr<Texture> kept; // what was drawn into it, for the next device
    const std::weak_ptr<ChipMemory> memory;
};

bool HasExtension(std::string_view name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i)
        if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
    return false;
}

/// Several samples a pixel, to be put together in a texture. Chips that draw tile by tile do that on the way, and never
/// store the samples; others take the memory for them.
class ChipSamples {
public:
    ChipSamples(int width, int height, int samples) : width(width), height(height), samples(samples) {
        glGenFramebuffers(1, &frame);
        glGenRenderbuffers(2, buffers);
    }
    ChipSamples(const ChipSamples&) = delete;
    ~ChipSamples() {
        glDeleteRenderbuffers(2, buffers);
        glDeleteFramebuffers(1, &frame);
    }

    bool Suit(const ChipTexture& other, int wanted) const {
        return samples == wanted && width == other.width && height == other.height;
    }

    /// To draw into the texture. 0 when the driver will not do it.
    GLuint FrameOf(const ChipTexture& texture) {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        if (!isWhole) isWhole = DrawThrough(texture.name) || Store();
        if (attach) attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0, samples);
        return *isWhole ? frame : 0;
    }

    /// When all is drawn.
    void PutTogether(GLuint target, const Base::Rect& part) const {
        constexpr GLenum spent[] = {GL_DEPTH_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        if (attach) return glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, spent);
        const auto x = GLint(part.x), y = GLint(part.y), right = x + GLint(part.width), top = y + GLint(part.height);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
        glBlitFramebuffer(x, y, right, top, x, y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, spent);
    }

private:
    bool DrawThrough(GLuint texture) {
        if (!HasExtension("GL_EXT_multisampled_render_to_texture")) return false;
        attach = reinterpret_cast<PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glFramebufferTexture2DMultisampleEXT"));
        const auto store = reinterpret_cast<PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glRenderbufferStorageMultisampleEXT"));
        if (attach && store) {
            attach(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0, samples);
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[0]);
            store(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, buffers[0]);
            if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return true;
        }
        attach = nullptr;
        return false;
    }
    bool Store() {
        constexpr GLenum formats[] = {GL_RGBA8, GL_DEPTH24_STENCIL8},
                         places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_STENCIL_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, formats[i], width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, buffers[i]);
        }
        return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    }

    const int width, height, samples;
    GLuint frame = 0, buffers[2] = {};
    PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC attach = nullptr; // of chips that put them together on the way
    std::optional<bool> isWhole;                                  // once somebody has tried
};

/// The corners and triangles of a mesh.
struct ChipMesh {
    explicit ChipMesh(const std::shared_ptr<ChipMemory>& memory) : memory(memory) {
        glGenVertexArrays(1, &vertexArray);
        glGenBuffers(2, buffers);
    }
    ChipMesh(const ChipMesh&) = delete;
    ChipMesh& operator=(const ChipMesh&) = delete;
    ~ChipMesh() {
        if (memory.expired()) return; // went with its context
        glDeleteBuffers(2, buffers);
        glDeleteVertexArrays(1, &vertexArray);
    }

    GLuint vertexArray = 0, buffers[2] = {};
    const std::weak_ptr<ChipMemory> memory;
};

void SetAttribute(GLuint index, GLint size, std::size_t stride, std::size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, GLsizei(stride), reinterpret_cast<const void*>(offset));
}

constexpr GLenum BlendFactors[] = {GL_ZERO,
                                   GL_ONE,
                                   GL_DST_COLOR,
                                   GL_SRC_COLOR,
                                   GL_ONE_MINUS_DST_COLOR,
                                   GL_SRC_ALPHA,
                                   GL_ONE_MINUS_SRC_COLOR,
                                   GL_DST_ALPHA,
                                   GL_ONE_MINUS_DST_ALPHA,
                                   GL_SRC_ALPHA_SATURATE,
                                   GL_ONE_MINUS_SRC_ALPHA};
constexpr GLenum BlendOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};

template <std::size_t size>
GLenum Code(const GLenum (&codes)[size], float number) {
    return codes[std::clamp(static_cast<int>(number), 0, static_cast<int>(size) - 1)];
}

/// Measures one frame after the other, as long as somebody wants to know. Chips that cannot never answer.
class ChipStopwatch {
public:
    ~ChipStopwatch() { glDeleteQueries(1, &query); }

    void Begin() {
        if (state != State::Wanted) return;
        if (!query) glGenQueries(1, &query);
        glBeginQuery(GL_TIME_ELAPSED_EXT, query);
        state = State::Running;
    }
    void End() {
        if (state != State::Running) return;
        glEndQuery(GL_TIME_ELAPSED_EXT);
        state = State::Measured;
    }
    std::optional<double> Take() {
        if (state == State::Idle)
            state = HasExtension("GL_EXT_disjoint_timer_query") ? State::Wanted : State::Impossible;
        GLuint isKnown = 0, nanoseconds = 0;
        if (state == State::Measured) glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &isKnown);
        if (!isKnown) return {};
        glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
        state = State::Wanted;
        return nanoseconds * 1e-9;
    }

private:
    enum class State : std::uint8_t { Idle, Impossible, Wanted, Running, Measured } state = State::Idle;
    GLuint query = 0;
};

// The upper bit of a pixel tells whether it lies in the scene's sprite masks, the others count nested masks.
constexpr GLuint SpriteMaskBit = 0x80, LevelBits = 0x7F;

} // namespace

struct GraphicsDevice::Chip {
    const std::shared_ptr<ChipMemory> memory = std::make_shared<ChipMemory>();
    bool takesBlocks = false;
    Programs programs;
    std::unique_ptr<ChipTexture> frame;
    std::unique_ptr<ChipSamples> samples; // of the picture that was last drawn with several
    std::unique_ptr<ShadowMap> shadowMap; // as long as there are shadows
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    ChipStopwatch stopwatch;
    Texture white{1, 1};
    const Material plain, solid{"Solid"};

    struct Lent {
        std::shared_ptr<Texture> target;
        bool wasUsed; // in this frame
    };
    std::vector<Lent> lent;
    std::vector<std::weak_ptr<ChipTexture>> targets; // that others own

    /// The chip's counterpart, with all pixels that have changed.
    ChipTexture& Take(const Texture& texture);
    /// The same, to draw into it or to read it back.
    ChipTexture& TakeTarget(const Texture& texture) {
        ChipTexture& target = Take(texture);
        if (!target.frame) targets.push_back(std::static_pointer_cast<ChipTexture>(texture.onDevice));
        target.MakeDrawable(texture.smooth, texture.surface);
        return target;
    }
    void SendBlocks(const Texture& texture, int steps, ChipTexture& to) const;
    void Draw(const Mesh& mesh);
    /// None when the driver will not do it.
    GLuint FrameWithSamples(const ChipTexture& surface, int wanted) {
        GLint most = 1;
        glGetIntegerv(GL_MAX_SAMPLES, &most);
        const int count = std::min(wanted, most);
        if (!samples || !samples->Suit(surface, count))
            samples = std::make_unique<ChipSamples>(surface.width, surface.height, count);
        return samples->FrameOf(surface);
    }

    std::unique_ptr<ChipTexture> MakeFrame(int width, int height) {
        auto made = std::make_unique<ChipTexture>(width, height, memory);
        glBindTexture(GL_TEXTURE_2D, made->name);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
        made->Count(std::size_t(width) * std::size_t(height) * 4);
        made->MakeDrawable(true);
        return made;
    }

    /// What a shader reads under this name: the renderer's own value, the material's, or the one for all.
    struct Values {
        const ShaderValues* own;
        const Material& material;
        const ShaderValues& forAllShaders;

        const ShaderValues::Value* Find(ShaderName name) const {
            const ShaderValues::Value* found = own ? own->Find(name) : nullptr;
            if (!found) found = material.Find(name);
            return found ? found : forAllShaders.Find(name);
        }
        float Number(ShaderName name) const {
            const ShaderValues::Value* found = Find(name);
            return found ? found->number.x : material.Float(name);
        }
    };

    void Tell(const Uniform& uniform, const Values& values, const Texture* mainTexture);
    /// What is drawn next looks as the batch says.
    const Program& Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                           Programs::Purpose purpose, float alphaCutoff);
    void DrawBody(const Painter::Batch& batch, const Program& program, Base::Vector3 eye);
    /// Whether there are any.
    bool DrawShadows(const Painter& painter, const ShadowSettings& settings, const ShaderValues& forAllShaders);
    void SetStencil(const Stencil& stencil, const Values& values);
};

/// From their file into the texture that is bound. Where the chip takes no blocks, they are unpacked.
void GraphicsDevice::Chip::SendBlocks(const Texture& texture, int steps, ChipTexture& to) const {
    const auto blocks = ReadBlocks(texture, steps);
    if (!blocks) {
        Log::Error(blocks.GetError().ToText());
        constexpr std::uint8_t invisible[4] = {};
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 1, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, invisible);
        return;
    }
    const GLenum format = takesBlocks ? GL_COMPRESSED_RGBA_ASTC_6x6_KHR : GL_RGBA8;
    glTexStorage2D(GL_TEXTURE_2D, GLsizei(blocks->size()), format, texture.width, texture.height);
    for (GLint i = 0; const Blocks& step : *blocks) {
        if (takesBlocks) {
            glCompressedTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, step.width, step.height, format,
                                      GLsizei(step.bytes.size()), step.bytes.data());
            to.Count(step.bytes.size());
        } else {
            const auto pixels = ToRgba(step);
            glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, step.width, step.height, GL_RGBA, GL_UNSIGNED_BYTE,
                            pixels.data());
            to.Count(pixels.size());
        }
    }
}

ChipTexture& GraphicsDevice::Chip::Take(const Texture& texture) {
    auto known = std::static_pointer_cast<ChipTexture>(texture.onDevice);
    const bool isAlpha = texture.format == Texture::Format::Alpha, isBlocks = texture.format == Texture::Format::Blocks;
    // Smaller copies, for when it is drawn small.
    const bool isTarget = texture.format == Texture::Format::Target;
    const bool hasSteps = texture.smooth && (isTarget ? texture.surface.steps > 1 : !isAlpha);
    std::shared_ptr<Texture> kept;
    if (!known || known->memory.lock() != memory) {
        if (known) kept = known->kept;
        known = std::make_shared<ChipTexture>(texture.width, texture.height, memory);
        texture.onDevice = known;
        texture.changedFrom = 0;
        texture.changedTo = texture.height;
        glBindTexture(GL_TEXTURE_2D, known->name);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        int steps = 1;
        for (int side = std::max(texture.width, texture.height); hasSteps && side > 1; side /= 2) ++steps;
        if (isTarget) steps = std::clamp(texture.surface.steps, 1, steps);
        if (isBlocks) {
            SendBlocks(texture, steps, *known);
        } else {
            constexpr GLenum colors[] = {GL_RGBA8, GL_RGBA4, GL_RGB5_A1};
            const auto kind = isTarget ? static_cast<std::size_t>(texture.surface.colors) : 0;
            glTexStorage2D(GL_TEXTURE_2D, steps, isAlpha ? GL_R8 : colors[kind], texture.width, texture.height);
            const std::size_t bytes = std::size_t(texture.width) * std::size_t(texture.height) *
                                      (isAlpha ? 1
                                       : kind  ? 2
                                               : 4);
            known->Count(hasSteps ? bytes * 4 / 3 : bytes);
        }
        if (isAlpha)
            for (const GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
                glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
        const GLint edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        hasSteps         ? GL_LINEAR_MIPMAP_LINEAR
                        : texture.smooth ? GL_LINEAR
                                         : GL_NEAREST);
    }
    const auto& pixels = kept ? kept->pixels : texture.pixels;
    if (texture.changedFrom < texture.changedTo && !pixels.empty()) {
        const std::size_t row = std::size_t(texture.width) * std::size_t(texture.BytesPerPixel());
        glBindTexture(GL_TEXTURE_2D, known->name);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.changedFrom, texture.width,
                        texture.changedTo - texture.changedFrom, isAlpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                        &pixels[row * std::size_t(texture.changedFrom)]);
        if (hasSteps) glGenerateMipmap(GL_TEXTURE_2D);
        texture.changedFrom = texture.changedTo = 0;
    }
    if (kept) TakeTarget(texture);
    if (hasSteps && std::exchange(known->stepsAreOld, false)) {
        glBindTexture(GL_TEXTURE_2D, known->name);
        glGenerateMipmap(GL_TEXTURE_2D);
    }
    return *known;
}

void GraphicsDevice::Chip::Draw(const Mesh& mesh) {
    using Corner = Mesh::Corner;
    auto known = std::static_pointer_cast<ChipMesh>(mesh.onDevice);
    const bool isNew = !known || known->memory.lock() != memory;
    if (isNew) {
        known = std::make_shared<ChipMesh>(memory);
        mesh.onDevice = known;
    }
    glBindVertexArray(known->vertexArray);
    const auto send = [](GLenum kind, GLuint buffer, const auto& data) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_DYNAMIC_DRAW);
    };
    if (isNew || std::exchange(mesh.cornersChanged, false)) send(GL_ARRAY_BUFFER, known->buffers[0], mesh.corners);
    if (isNew || std::exchange(mesh.trianglesChanged, false))
        send(GL_ELEMENT_ARRAY_BUFFER, known->buffers[1], mesh.triangles);
    if (isNew) {
        SetAttribute(0, 3, sizeof(Corner), offsetof(Corner, position));
        SetAttribute(1, 2, sizeof(Corner), offsetof(Corner, uv));
        SetAttribute(2, 4, sizeof(Corner), offsetof(Corner, color));
        SetAttribute(3, 3, sizeof(Corner), offsetof(Corner, normal));
    }
    glEnable(GL_DEPTH_TEST);
    glDrawElements(GL_TRIANGLES, GLsizei(mesh.triangles.size()), GL_UNSIGNED_INT, nullptr);
    glDisable(GL_DEPTH_TEST);
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
}

void GraphicsDevice::Chip::Tell(const Uniform& uniform, const Values& values, const Texture* mainTexture) {
    const ShaderValues::Value* value = values.Find(uniform.name);
    if (uniform.type == GL_SAMPLER_2D) {
        const Texture* texture = value && value->texture ? value->texture.get() : nullptr;
        if (uniform.name == ShaderName("_MainTex") && mainTexture) texture = mainTexture;
        glActiveTexture(GLenum(GL_TEXTURE0 + uniform.unit)); // first: what is new binds itself while it is sent
        glBindTexture(GL_TEXTURE_2D, Take(texture ? *texture : white).name);
        glActiveTexture(GL_TEXTURE0);
        return;
    }
    Base::Vector4 number = value ? value->number : uniform.standard;
    if (!value) {
        if (const ShaderValues::Value* texture = values.Find(uniform.textureOfTiling)) number = texture->tiling;
    }
    switch (uniform.type) {
    case GL_FLOAT: return glUniform1fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC2: return glUniform2fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC3: return glUniform3fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC4: return glUniform4fv(uniform.location, 1, &number.x);
    default: return glUniform1i(uniform.location, static_cast<GLint>(number.x));
    }
}

const Program& GraphicsDevice::Chip::Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                                             Programs::Purpose purpose, float alphaCutoff) {
    const Program& program = programs.Use(values.material, purpose);
    glUniformMatrix4fv(program.clip, 1, GL_FALSE, clip);
    glUniform1f(program.alphaCutoff, alphaCutoff);
    for (const Uniform& uniform : program.uniforms) Tell(uniform, values, batch.texture);
    return program;
}

void GraphicsDevice::Chip::DrawBody(const Painter::Batch& batch, const Program& program, Base::Vector3 eye) {
    glUniformMatrix4fv(program.place, 1, GL_FALSE, batch.place.m);
    glUniform3f(program.eye, eye.x, eye.y, eye.z);
    Draw(*batch.mesh);
}

bool GraphicsDevice::Chip::DrawShadows(const Painter& painter, const ShadowSettings& settings,
                                       const ShaderValues& forAllShaders) {
    if (settings.ShadowQuality == ShadowSettings::Quality::None) return false;
    const ShaderValues::Value* light = forAllShaders.Find("_LightDirection");
    const Base::Vector4 toLamp = light ? light->number : Shader::Named("Lit")->Find("_LightDirection")->standard;
    const auto lamp = ViewOfLamp(painter, {toLamp.x, toLamp.y, toLamp.z}, settings);
    if (!lamp) return false;
    if (!shadowMap) shadowMap = std::make_unique<ShadowMap>();
    shadowMap->Begin(*lamp, settings);
    float clip[16];
    lamp->ClipMatrix(clip);
    for (const Painter::Batch& batch : painter.Batches()) {
        if (!batch.mesh || batch.shadowing.casts == ShadowCasting::Off) continue;
        constexpr float opaque = 0.5f; // what is more than that throws a shadow
        const Values own{batch.own, *batch.material, forAllShaders};
        const Values values = own.Number("_HasHoles") != 0 ? own : Values{nullptr, solid, forAllShaders};
        DrawBody(batch, Prepare(batch, values, clip, Programs::Purpose::Shape, opaque), lamp->position);
    }
    shadowMap->End();
    return true;
}

void GraphicsDevice::Chip::SetStencil(const Stencil& stencil, const Values& values) {
    using Change = Stencil::Change;
    const bool shows = stencil.change == Change::None;
    glColorMask(shows, shows, shows, shows);
    if (stencil.change == Change::AddSpriteMask) {
        glStencilMask(SpriteMaskBit);
        glStencilFunc(GL_ALWAYS, SpriteMaskBit, SpriteMaskBit);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        return;
    }
    glStencilMask(LevelBits);
    glStencilOp(GL_KEEP, GL_KEEP, shows ? GL_KEEP : stencil.change == Change::Deeper ? GL_INCR : GL_DECR);
    GLenum test = GL_EQUAL;
    if (shows) {
        constexpr int outside = 6, always = 8;
        const int wanted = static_cast<int>(values.Number("_StencilComp"));
        if (wanted == always) return glStencilFunc(GL_ALWAYS, 0, 0);
        if (wanted == outside) test = GL_NOTEQUAL;
    }
    GLuint bits = LevelBits, reference = stencil.level;
    if (stencil.spriteMasks != SpriteMasks::Ignored) {
        bits |= SpriteMaskBit;
        if (stencil.spriteMasks == SpriteMasks::ShowInside) reference |= SpriteMaskBit;
    }
    glStencilFunc(test, GLint(reference), bits);
}

GraphicsDevice::GraphicsDevice(bool mayTakeBlocks) : chip(std::make_unique<Chip>()) {
    if (!glGetString(GL_VERSION)) throw std::runtime_error("There is no graphics context");
    chip->takesBlocks = mayTakeBlocks && HasExtension("GL_KHR_texture_compression_astc_ldr");
    std::ranges::fill(chip->white.ChangePixels(), 255);
    glGenVertexArrays(1, &chip->vertexArray);
    glBindVertexArray(chip->vertexArray);
    glGenBuffers(1, &chip->vertexBuffer);
    glGenBuffers(1, &chip->indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, chip->vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, chip->indexBuffer);
    SetAttribute(0, 3, sizeof(Vertex), offsetof(Vertex, position));
    SetAttribute(1, 2, sizeof(Vertex), offsetof(Vertex, uv));
    SetAttribute(2, 4, sizeof(Vertex), offsetof(Vertex, color));
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_BLEND);
    glEnable(GL_STENCIL_TEST);
    glEnable(GL_SCISSOR_TEST);
}

GraphicsDevice::~GraphicsDevice() {
    chip->samples.reset();
    chip->shadowMap.reset();
    glDeleteBuffers(1, &chip->vertexBuffer);
    glDeleteBuffers(1, &chip->indexBuffer);
    glDeleteVertexArrays(1, &chip->vertexArray);
}

void GraphicsDevice::EndFrame() { chip->stopwatch.End(); }

std::optional<double> GraphicsDevice::TakeFrameTime() { return chip->stopwatch.Take(); }

void GraphicsDevice::BeginFrame(Base::Vector2 size) {
    chip->stopwatch.Begin();
    const int width = std::clamp(static_cast<int>(size.x), 1, Texture::LargestSide);
    const int height = std::clamp(static_cast<int>(size.y), 1, Texture::LargestSide);
    if (!chip->frame || chip->frame->width != width || chip->frame->height != height)
        chip->frame = chip->MakeFrame(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, chip->frame->frame);
    glScissor(0, 0, width, height);
    glColorMask(true, true, true, true);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    statistics = {};
    if (antialiasing <= 1) chip->samples.reset();
    if (shadows.ShadowQuality == ShadowSettings::Quality::None) chip->shadowMap.reset();
    std::erase_if(chip->targets, [](const std::weak_ptr<ChipTexture>& target) {
        const auto lasting = target.lock();
        if (lasting) lasting->kept.reset();
        return !lasting;
    });
    std::erase_if(chip->lent,
                  [](Chip::Lent& lent) { return !std::exchange(lent.wasUsed, false) && lent.target.use_count() == 1; });
}

std::shared_ptr<Texture> GraphicsDevice::Borrow(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    for (auto& [target, wasUsed] : chip->lent) {
        if (target.use_count() > 1 || target->width != width || target->height != height) continue;
        wasUsed = true;
        return target;
    }
    auto target = std::make_shared<Texture>(width, height, Texture::Format::Target);
    target->surface.depthBits = 0;
    chip->Take(*target).MakeDrawable(true, target->surface);
    chip->lent.push_back({target, true});
    return target;
}

std::shared_ptr<Texture> GraphicsDevice::Copy(const Texture* from, const Base::Rect& part) {
    if (!chip->frame) BeginFrame(part.Max());
    const ChipTexture& source = from ? chip->TakeTarget(*from) : *chip->frame;
    auto copy = Borrow(static_cast<int>(part.width), static_cast<int>(part.height));
    glBindFramebuffer(GL_FRAMEBUFFER, source.frame);
    glBindTexture(GL_TEXTURE_2D, chip->Take(*copy).name);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, static_cast<GLint>(part.x), static_cast<GLint>(part.y), copy->width,
                        copy->height);
    return copy;
}

void GraphicsDevice::Draw(const Painter& painter, const Texture* target, Clear clear, Base::Color background,
                          const ShaderValues& forAllShaders) {
    const ChipTexture& surface = target ? chip->TakeTarget(*target) : *chip->frame;
    const bool hasShadows = chip->DrawShadows(painter, shadows, forAllShaders);
    const bool hasAllColors = !target || target->surface.colors == Texture::Surface::Colors::Rgba8;
    const bool wantsSamples = antialiasing > 1 && clear == Clear::Color && hasAllColors &&
                              std::ranges::any_of(painter.Batches(), [](const auto& batch) { return batch.mesh; });
    const GLuint withSamples = wantsSamples ? chip->FrameWithSamples(surface, antialiasing) : 0;
    glBindFramebuffer(GL_FRAMEBUFFER, withSamples ? withSamples : surface.frame);
    const Base::Rect& part = painter.view.pixels;
    const auto x = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y);
    const auto width = static_cast<GLsizei>(part.width), height = static_cast<GLsizei>(part.height);
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);
    glColorMask(true, true, true, true);
    glStencilMask(0xFF);
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
    glClear(GLbitfield((clear == Clear::Color ? GL_COLOR_BUFFER_BIT : 0) |
                       (clear != Clear::Nothing ? GL_DEPTH_BUFFER_BIT : 0) | GL_STENCIL_BUFFER_BIT));
    if (painter.Batches().empty()) return;

    glBindVertexArray(chip->vertexArray);
    const auto send = [](GLenum kind, const auto& data) {
        glBufferData(kind, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_STREAM_DRAW);
    };
    send(GL_ARRAY_BUFFER, painter.Vertices());
    send(GL_ELEMENT_ARRAY_BUFFER, painter.Indices());
    float clip[16];
    painter.view.ClipMatrix(clip);

    const Material* lastMaterial = nullptr;
    for (const Painter::Batch& batch : painter.Batches()) {
        if (batch.shadowing.casts == ShadowCasting::ShadowsOnly) continue;
        const Material& material = batch.material ? *batch.material : chip->plain;
        if (std::exchange(lastMaterial, &material) != &material) ++statistics.setPasses;
        const Chip::Values values{batch.own, material, forAllShaders};
        const bool isShaded = hasShadows && batch.shadowing.receives;
        const Program& program = chip->Prepare(batch, values, clip,
                                               batch.stencil.alphaCutoff > 0 ? Programs::Purpose::Shape
                                               : isShaded                    ? Programs::Purpose::Shaded
                                                                             : Programs::Purpose::Picture,
                                               batch.stencil.alphaCutoff);
        chip->SetStencil(batch.stencil, values);
        glBlendFunc(Code(BlendFactors, values.Number("_BlendSrc")), Code(BlendFactors, values.Number("_BlendDst")));
        glBlendEquation(Code(BlendOperations, values.Number("_BlendOp")));
        if (batch.mesh) {
            if (isShaded) chip->shadowMap->Tell(program);
            glDepthMask(values.Number("_HidesNothing") == 0);
            chip->DrawBody(batch, program, painter.view.position);
            glDepthMask(true);
            statistics.vertices += static_cast<int>(batch.mesh->corners.size());
            continue;
        }
        ++statistics.batches;
        glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.firstIndex * sizeof(std::uint32_t)));
    }
    if (withSamples) {
        chip->samples->PutTogether(surface.frame, part);
        glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    }
    statistics.calls += static_cast<int>(painter.Batches().size());
    statistics.vertices += static_cast<int>(painter.Vertices().size());
}

void GraphicsDevice::Show(int windowWidth, int windowHeight) {
    if (!chip->frame) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, chip->frame->frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glScissor(0, 0, windowWidth, windowHeight);
    glBlitFramebuffer(0, 0, chip->frame->width, chip->frame->height, 0, 0, windowWidth, windowHeight,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

namespace {
std::shared_ptr<Texture> ReadBack(const ChipTexture& from) {
    auto picture = std::make_shared<Texture>(from.width, from.height);
    glBindFramebuffer(GL_FRAMEBUFFER, from.frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, picture->width, picture->height, GL_RGBA, GL_UNSIGNED_BYTE, picture->ChangePixels().data());
    return picture;
}
} // namespace

std::shared_ptr<Texture> GraphicsDevice::Read() const {
    if (!chip->frame) throw std::logic_error("No frame has been drawn yet");
    return ReadBack(*chip->frame);
}

std::shared_ptr<Texture> GraphicsDevice::Read(const Texture& target) const {
    return ReadBack(chip->TakeTarget(target));
}

void GraphicsDevice::KeepTargets() {
    for (auto& target : chip->targets)
        if (const auto lasting = target.lock()) lasting->kept = ReadBack(*lasting);
}

std::size_t GraphicsDevice::Memory() const {
    return chip->memory->bytes - (chip->frame ? chip->frame->bytes : 0) +
           (chip->shadowMap ? chip->shadowMap->Bytes() : 0);
}

} // namespace Engine
