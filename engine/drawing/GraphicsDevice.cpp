#include "engine/drawing/GraphicsDevice.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GpuTextures.h"
#include "engine/drawing/JoinBatches.h"
#include "engine/drawing/Look.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/PicturePatience.h"
#include "engine/drawing/Programs.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/ShadowMap.h"

#include <GLES2/gl2ext.h>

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

/// The corners and triangles of a mesh.
struct GpuMesh {
    explicit GpuMesh(const std::shared_ptr<GpuMemory>& memory) : memory(memory) {
        glGenVertexArrays(1, &vertexArray);
        glGenBuffers(2, buffers);
    }
    GpuMesh(const GpuMesh&) = delete;
    GpuMesh& operator=(const GpuMesh&) = delete;
    ~GpuMesh() {
        if (memory.expired()) return; // went with its context
        glDeleteBuffers(2, buffers);
        glDeleteVertexArrays(1, &vertexArray);
    }

    GLuint vertexArray = 0, buffers[2] = {};
    std::uint64_t look = 0; // another one after each change
    const std::weak_ptr<GpuMemory> memory;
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
class GpuStopwatch {
public:
    ~GpuStopwatch() { glDeleteQueries(1, &query); }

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

struct GraphicsDevice::Gpu {
    explicit Gpu(bool mayTakeBlocks) : textures(mayTakeBlocks) {}

    Textures textures;
    Programs programs;
    std::unique_ptr<GpuTexture> frame;
    std::unique_ptr<ShadowMap> shadowMap; // as long as there are shadows
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    GpuStopwatch stopwatch;
    Texture white{1, 1};
    const Material plain, solid{"Solid"};

    Look look;                  // of the frame so far
    std::uint64_t lastLook = 0; // of the last whole frame
    int trials = 0;             // that are left to find a frame like the last one, since there was one
    int trialsLeft = 0;         // the same while a frame is drawn, which may fail
    bool hasRested = false;
    bool hasNews = false;

    void Draw(const Mesh& mesh);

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

    Look LookOf(const Painter& painter, const ShaderValues& forAllShaders);
    std::uint64_t LookOf(const Mesh& mesh);
    void Tell(const Uniform& uniform, const Values& values, const Texture* mainTexture);
    /// What is drawn next looks as the batch says.
    const Program& Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                           Programs::Purpose purpose, float alphaCutoff);
    void DrawBody(const Painter::Batch& batch, const Program& program, Base::Vector3 eye);
    /// Whether there are any.
    bool DrawShadows(const Painter& painter, const ShadowSettings& settings, const ShaderValues& forAllShaders);
    void SetStencil(const Stencil& stencil, const Values& values);
};

void GraphicsDevice::Gpu::Draw(const Mesh& mesh) {
    using Corner = Mesh::Corner;
    auto known = std::static_pointer_cast<GpuMesh>(mesh.onDevice);
    const bool isNew = !known || known->memory.lock() != textures.memory;
    if (isNew) {
        known = std::make_shared<GpuMesh>(textures.memory);
        mesh.onDevice = known;
    }
    glBindVertexArray(known->vertexArray);
    const auto send = [](GLenum kind, GLuint buffer, const auto& data) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_DYNAMIC_DRAW);
    };
    if (isNew || mesh.cornersChanged || mesh.trianglesChanged) known->look = textures.NewLook();
    if (std::exchange(mesh.cornersChanged, false) || isNew) send(GL_ARRAY_BUFFER, known->buffers[0], mesh.corners);
    if (std::exchange(mesh.trianglesChanged, false) || isNew)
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

std::uint64_t GraphicsDevice::Gpu::LookOf(const Mesh& mesh) {
    const auto* const known = static_cast<const GpuMesh*>(mesh.onDevice.get());
    if (!known || known->memory.lock() != textures.memory) return reinterpret_cast<std::uintptr_t>(&mesh);
    return mesh.cornersChanged || mesh.trianglesChanged ? ~known->look : known->look;
}

Look GraphicsDevice::Gpu::LookOf(const Painter& painter, const ShaderValues& forAllShaders) {
    Look found;
    float clip[16];
    painter.view.ClipMatrix(clip);
    found.AddBytes(clip);
    found.AddBytes(painter.view.pixels);
    found.AddBytes(painter.view.position);
    found.AddBytes(painter.Vertices());
    found.AddBytes(painter.Indices());
    for (const Painter::Batch& batch : painter.Batches()) {
        const Material& material = batch.material ? *batch.material : plain;
        const Values values{batch.own, material, forAllShaders};
        const Shader& shader = material.GetShader();
        found.Add(reinterpret_cast<std::uintptr_t>(&shader));
        found.Add(std::uint64_t(batch.firstIndex) << 32 | batch.indexCount);
        const Stencil& stencil = batch.stencil;
        found.Add(std::uint64_t(stencil.level) | std::uint64_t(stencil.change) << 8 |
                  std::uint64_t(stencil.spriteMasks) << 16 | std::uint64_t(batch.shadowing.casts) << 24 |
                  std::uint64_t(batch.shadowing.receives) << 32);
        found.AddBytes(stencil.alphaCutoff);
        found.Add(textures.LookOf(batch.texture ? *batch.texture : white));
        for (const Shader::Property& property : shader.Properties()) {
            const ShaderValues::Value* value = values.Find(property.id);
            found.Add(value != nullptr);
            if (!value) continue;
            found.AddBytes(value->number);
            found.AddBytes(value->tiling);
            if (value->texture) found.Add(textures.LookOf(*value->texture));
        }
        for (const char* name : {"_BlendSrc", "_BlendDst", "_BlendOp", "_StencilComp", "_HidesNothing"})
            found.AddBytes(values.Number(name));
        if (!batch.mesh) continue;
        found.Add(LookOf(*batch.mesh));
        found.AddBytes(batch.place);
    }
    return found;
}

void GraphicsDevice::Gpu::Tell(const Uniform& uniform, const Values& values, const Texture* mainTexture) {
    const ShaderValues::Value* value = values.Find(uniform.name);
    if (uniform.type == GL_SAMPLER_2D) {
        const Texture* texture = value && value->texture ? value->texture.get() : nullptr;
        if (uniform.name == ShaderName("_MainTex") && mainTexture) texture = mainTexture;
        glActiveTexture(GLenum(GL_TEXTURE0 + uniform.unit)); // first: what is new binds itself while it is sent
        glBindTexture(GL_TEXTURE_2D, textures.Take(texture ? *texture : white).name);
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

const Program& GraphicsDevice::Gpu::Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                                            Programs::Purpose purpose, float alphaCutoff) {
    const Program& program = programs.Use(values.material, purpose);
    glUniformMatrix4fv(program.clip, 1, GL_FALSE, clip);
    glUniform1f(program.alphaCutoff, alphaCutoff);
    for (const Uniform& uniform : program.uniforms) Tell(uniform, values, batch.texture);
    return program;
}

void GraphicsDevice::Gpu::DrawBody(const Painter::Batch& batch, const Program& program, Base::Vector3 eye) {
    glUniformMatrix4fv(program.place, 1, GL_FALSE, batch.place.m);
    glUniform3f(program.eye, eye.x, eye.y, eye.z);
    Draw(*batch.mesh);
}

bool GraphicsDevice::Gpu::DrawShadows(const Painter& painter, const ShadowSettings& settings,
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

void GraphicsDevice::Gpu::SetStencil(const Stencil& stencil, const Values& values) {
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

GraphicsDevice::GraphicsDevice(bool mayTakeBlocks) {
    if (!glGetString(GL_VERSION)) throw std::runtime_error("There is no graphics context");
    gpu = std::make_unique<Gpu>(mayTakeBlocks);
    std::ranges::fill(gpu->white.ChangePixels(), 255);
    glGenVertexArrays(1, &gpu->vertexArray);
    glBindVertexArray(gpu->vertexArray);
    glGenBuffers(1, &gpu->vertexBuffer);
    glGenBuffers(1, &gpu->indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, gpu->vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu->indexBuffer);
    SetAttribute(0, 3, sizeof(Vertex), offsetof(Vertex, position));
    SetAttribute(1, 2, sizeof(Vertex), offsetof(Vertex, uv));
    SetAttribute(2, 4, sizeof(Vertex), offsetof(Vertex, color));
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_BLEND);
    glEnable(GL_STENCIL_TEST);
    glEnable(GL_SCISSOR_TEST);
}

GraphicsDevice::~GraphicsDevice() {
    gpu->shadowMap.reset();
    glDeleteBuffers(1, &gpu->vertexBuffer);
    glDeleteBuffers(1, &gpu->indexBuffer);
    glDeleteVertexArrays(1, &gpu->vertexArray);
}

void GraphicsDevice::EndFrame() {
    gpu->stopwatch.End();
    if (std::exchange(gpu->textures.lacksPictures, false)) {
        gpu->lastLook = 0;
        return;
    }
    const std::uint64_t look = gpu->look.Number();
    const bool isAlike = std::exchange(gpu->lastLook, look) == look;
    // Two, since things that have a new picture in every second frame are alike in the others.
    gpu->trials = std::exchange(gpu->hasRested, false) || isAlike ? 2 : std::max(gpu->trialsLeft - 1, 0);
    gpu->hasNews = true;
}

void GraphicsDevice::BeginLook() {
    gpu->textures.canWait = true;
    gpu->textures.ForgetKept();
    gpu->textures.TakeBack();
    gpu->look = {};
    gpu->look.Add(std::uint64_t(antialiasing) | std::uint64_t(shadows.ShadowQuality) << 8 |
                  std::uint64_t(shadows.ShadowResolution) << 16);
    gpu->look.AddBytes(shadows.ShadowDistance);
    gpu->look.AddBytes(shadows.ShadowStrength);
    gpu->frame->look = 0;
}

bool GraphicsDevice::BeginTrial(Base::Vector2 size) {
    if (!gpu->trials || size != Base::Vector2(float(gpu->frame->width), float(gpu->frame->height))) return false;
    BeginLook();
    return true;
}

bool GraphicsDevice::EndTrial() {
    const bool isAlike = gpu->look.Number() == gpu->lastLook;
    gpu->hasRested |= isAlike;
    return isAlike;
}

bool GraphicsDevice::TakeNews() { return std::exchange(gpu->hasNews, false); }

std::optional<double> GraphicsDevice::TakeFrameTime() { return gpu->stopwatch.Take(); }

void GraphicsDevice::BeginFrame(Base::Vector2 size) {
    gpu->stopwatch.Begin();
    const int width = std::clamp(static_cast<int>(size.x), 1, Texture::LargestSide);
    const int height = std::clamp(static_cast<int>(size.y), 1, Texture::LargestSide);
    if (!gpu->frame || gpu->frame->width != width || gpu->frame->height != height)
        gpu->frame = gpu->textures.Make(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, gpu->frame->frame);
    glScissor(0, 0, width, height);
    glColorMask(true, true, true, true);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    statistics = {};
    if (antialiasing <= 1) gpu->textures.ForgetSamples();
    if (shadows.ShadowQuality == ShadowSettings::Quality::None) gpu->shadowMap.reset();
    gpu->trialsLeft = std::exchange(gpu->trials, 0);
    BeginLook();
}

std::shared_ptr<Texture> GraphicsDevice::Borrow(int width, int height) { return gpu->textures.Borrow(width, height); }

std::shared_ptr<Texture> GraphicsDevice::Copy(const Texture* from, const Base::Rect& part) {
    if (!gpu->frame) BeginFrame(part.Max());
    const GpuTexture& source = from ? gpu->textures.TakeTarget(*from) : *gpu->frame;
    auto copy = Borrow(static_cast<int>(part.width), static_cast<int>(part.height));
    Look look;
    look.Add(source.look);
    look.AddBytes(part);
    gpu->textures.Take(*copy).look = look.Number();
    if (onlyLooks) return copy;
    glBindFramebuffer(GL_FRAMEBUFFER, source.frame);
    glBindTexture(GL_TEXTURE_2D, gpu->textures.Take(*copy).name);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, static_cast<GLint>(part.x), static_cast<GLint>(part.y), copy->width,
                        copy->height);
    return copy;
}

void GraphicsDevice::Draw(const Painter& painter, const Texture* target, Clear clear, Base::Color background,
                          const ShaderValues& forAllShaders) {
    GpuTexture& surface = target ? gpu->textures.TakeTarget(*target) : *gpu->frame;
    Look look = gpu->LookOf(painter, forAllShaders);
    look.Add(static_cast<std::uint64_t>(clear));
    look.AddBytes(background);
    const bool coversAll =
        painter.view.pixels.width >= float(surface.width) && painter.view.pixels.height >= float(surface.height);
    if (clear != Clear::Color || !coversAll) look.Add(surface.look); // which goes on from there
    surface.look = look.Number();
    gpu->look.Add(surface.name);
    gpu->look.Add(surface.look);
    if (onlyLooks) return;
    gpu->textures.canWait = App().The<PicturePatience>().waits || target; // what is painted there once has to be whole
    const bool hasShadows = gpu->DrawShadows(painter, shadows, forAllShaders);
    const bool hasAllColors = !target || target->surface.colors == Texture::Surface::Colors::Rgba8;
    const bool wantsSamples = antialiasing > 1 && clear == Clear::Color && hasAllColors &&
                              std::ranges::any_of(painter.Batches(), [](const auto& batch) { return batch.mesh; });
    const GLuint withSamples = wantsSamples ? gpu->textures.FrameWithSamples(surface, antialiasing) : 0;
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
    const auto [indices, batches] = JoinBatches(painter);

    glBindVertexArray(gpu->vertexArray);
    const auto send = [](GLenum kind, const auto& data) {
        glBufferData(kind, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_STREAM_DRAW);
    };
    send(GL_ARRAY_BUFFER, painter.Vertices());
    send(GL_ELEMENT_ARRAY_BUFFER, indices);
    float clip[16];
    painter.view.ClipMatrix(clip);

    const Material* lastMaterial = nullptr;
    for (const Painter::Batch& batch : batches) {
        if (batch.shadowing.casts == ShadowCasting::ShadowsOnly) continue;
        const Material& material = batch.material ? *batch.material : gpu->plain;
        if (std::exchange(lastMaterial, &material) != &material) ++statistics.setPasses;
        const Gpu::Values values{batch.own, material, forAllShaders};
        const bool isShaded = hasShadows && batch.shadowing.receives;
        const Program& program = gpu->Prepare(batch, values, clip,
                                              batch.stencil.alphaCutoff > 0 ? Programs::Purpose::Shape
                                              : isShaded                    ? Programs::Purpose::Shaded
                                                                            : Programs::Purpose::Picture,
                                              batch.stencil.alphaCutoff);
        gpu->SetStencil(batch.stencil, values);
        glBlendFunc(Code(BlendFactors, values.Number("_BlendSrc")), Code(BlendFactors, values.Number("_BlendDst")));
        glBlendEquation(Code(BlendOperations, values.Number("_BlendOp")));
        if (batch.mesh) {
            if (isShaded) gpu->shadowMap->Tell(program);
            glDepthMask(values.Number("_HidesNothing") == 0);
            gpu->DrawBody(batch, program, painter.view.position);
            glDepthMask(true);
            statistics.vertices += static_cast<int>(batch.mesh->corners.size());
            continue;
        }
        ++statistics.batches;
        glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.firstIndex * sizeof(std::uint32_t)));
    }
    if (withSamples) {
        gpu->textures.PutSamplesTogether(surface, part);
        glBindFramebuffer(GL_FRAMEBUFFER, surface.frame);
    }
    statistics.calls += static_cast<int>(batches.size());
    statistics.vertices += static_cast<int>(painter.Vertices().size());
}

void GraphicsDevice::Show(int windowWidth, int windowHeight) {
    if (!gpu->frame) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu->frame->frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glScissor(0, 0, windowWidth, windowHeight);
    glBlitFramebuffer(0, 0, gpu->frame->width, gpu->frame->height, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
}

std::shared_ptr<Texture> GraphicsDevice::Read() const {
    if (!gpu->frame) throw std::logic_error("No frame has been drawn yet");
    return gpu->frame->Read();
}

std::shared_ptr<Texture> GraphicsDevice::Read(const Texture& target) const {
    return gpu->textures.TakeTarget(target).Read();
}

void GraphicsDevice::KeepTargets() { gpu->textures.KeepTargets(); }

void GraphicsDevice::ReleaseUnused() { gpu->textures.ReleaseUnused(); }

std::size_t GraphicsDevice::Memory() const {
    return gpu->textures.memory->bytes - (gpu->frame ? gpu->frame->bytes : 0) +
           (gpu->shadowMap ? gpu->shadowMap->Bytes() : 0);
}

} // namespace Engine
