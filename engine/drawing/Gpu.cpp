/*
 * Turns a Painter's batches into OpenGL calls, and computes hashes that tell whether a picture has
 * changed. DrawBatches() sends the painter's triangles in one go, then selects a program, a
 * stencil test and blending for each batch. Batches with a mesh take another path, to buffers that
 * stay on the chip between frames. DrawShadows() draws the same meshes from the lamp, and has to
 * run before DrawBatches() is told that there are shadows. The code relies on a resting state of
 * the context: the painter's vertex array and buffer are bound, the depth test is off and depth
 * writing is on. HashOf() looks up materials and values as the drawing code does, so a new
 * influence on the picture has to be added in both places.
 */
#include "engine/drawing/Gpu.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/JoinBatches.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Shader.h"

#include <algorithm>
#include <cstddef>
#include <utility>

namespace Engine {

namespace {

using Stencil = Painter::Stencil;

/// Corners and triangles of a mesh on the graphics chip.
struct GpuMesh {
    explicit GpuMesh(const std::shared_ptr<GpuMemory>& memory) : memory(memory) {
        glGenVertexArrays(1, &vertexArray);
        glGenBuffers(2, buffers);
    }
    // A copy would delete the same OpenGL names a second time.
    GpuMesh(const GpuMesh&) = delete;
    GpuMesh& operator=(const GpuMesh&) = delete;
    ~GpuMesh() {
        if (memory.expired()) return; // deleted with its context
        glDeleteBuffers(2, buffers);
        glDeleteVertexArrays(1, &vertexArray);
    }

    GLuint vertexArray = 0, buffers[2] = {};
    std::uint64_t contentId = 0; // a new number after each change
    // Weak, so that a mesh which outlives the context does not keep this alive, and the destructor
    // can tell that its names are gone.
    const std::weak_ptr<GpuMemory> memory;
};

// The offset is in bytes within the buffer that is bound to GL_ARRAY_BUFFER at the time of the
// call, so the right buffer must be bound before.
void SetAttribute(GLuint index, GLint size, std::size_t stride, std::size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, GLsizei(stride), reinterpret_cast<const void*>(offset));
}

// Materials give blend factors as indices into this table, so the order must not change. For
// example, 5 is GL_SRC_ALPHA and 10 is GL_ONE_MINUS_SRC_ALPHA.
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

// Cuts off the fraction and clamps to the table. Among the 11 blend factors, 10.9 and 99 both give
// entry 10, and -3 gives entry 0.
template <std::size_t size>
GLenum Code(const GLenum (&codes)[size], float number) {
    return codes[std::clamp(static_cast<int>(number), 0, static_cast<int>(size) - 1)];
}

// The highest stencil bit of a pixel says whether it is in a sprite mask, the others count nested masks.
constexpr GLuint SpriteMaskBit = 0x80, LevelBits = 0x7F;

} // namespace

GraphicsDevice::Gpu::Gpu(bool mayTakeBlocks) : textures(mayTakeBlocks) {
    // One opaque white pixel, used wherever a batch or a shader has no texture.
    std::ranges::fill(white.ChangePixels(), 255);
    glGenVertexArrays(1, &vertexArray);
    // Must be bound before the buffers, since the index buffer and the attributes are recorded in
    // the bound vertex array.
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    SetAttribute(0, 3, sizeof(Vertex), offsetof(Vertex, position));
    SetAttribute(1, 2, sizeof(Vertex), offsetof(Vertex, uv));
    SetAttribute(2, 4, sizeof(Vertex), offsetof(Vertex, color));
    glDepthFunc(GL_LEQUAL);
    // These three stay on for good, so batches choose functions that let everything pass instead
    // of switching the tests off.
    glEnable(GL_BLEND);
    glEnable(GL_STENCIL_TEST);
    glEnable(GL_SCISSOR_TEST);
}

GraphicsDevice::Gpu::~Gpu() {
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
    glDeleteVertexArrays(1, &vertexArray);
}

void GraphicsDevice::Gpu::Draw(const Mesh& mesh) {
    auto gpuMesh = std::static_pointer_cast<GpuMesh>(mesh.onDevice);
    // Buffers that were made for another context, or for one that is gone, are of no use here and
    // are made again.
    const bool isNew = !gpuMesh || gpuMesh->memory.lock() != textures.memory;
    if (isNew) {
        gpuMesh = std::make_shared<GpuMesh>(textures.memory);
        mesh.onDevice = gpuMesh;
    }
    // Comes before the sending, because binding an index buffer changes whichever vertex array is
    // bound.
    glBindVertexArray(gpuMesh->vertexArray);
    const auto send = [](GLenum kind, GLuint buffer, const auto& data) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, GLsizeiptr(data.size() * sizeof data[0]), data.data(), GL_DYNAMIC_DRAW);
    };
    // Must precede the two lines below, which clear the flags.
    if (isNew || mesh.cornersChanged || mesh.trianglesChanged) gpuMesh->contentId = textures.NewContentId();
    // The exchange stands on the left so that it also runs for a new mesh. The other way round,
    // the flag would stay set and the same data would be sent again next time.
    if (std::exchange(mesh.cornersChanged, false) || isNew) send(GL_ARRAY_BUFFER, gpuMesh->buffers[0], mesh.corners);
    if (std::exchange(mesh.trianglesChanged, false) || isNew)
        send(GL_ELEMENT_ARRAY_BUFFER, gpuMesh->buffers[1], mesh.triangles);
    // The sending above has just bound the corner buffer that these attributes refer to. The
    // vertex array remembers them, so once is enough.
    if (isNew) {
        SetAttribute(0, 3, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, position));
        SetAttribute(1, 2, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, uv));
        SetAttribute(2, 4, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, color));
        SetAttribute(3, 3, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, normal));
    }
    glEnable(GL_DEPTH_TEST);
    glDrawElements(GL_TRIANGLES, GLsizei(mesh.triangles.size()), GL_UNSIGNED_INT, nullptr);
    glDisable(GL_DEPTH_TEST);
    // Both calls are needed, as the GL_ARRAY_BUFFER binding is not part of a vertex array.
    // DrawBatches() sends its vertices to whatever is bound there.
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
}

std::uint64_t GraphicsDevice::Gpu::ContentIdOf(const Mesh& mesh) {
    const auto* const gpuMesh = static_cast<const GpuMesh*>(mesh.onDevice.get());
    // A mesh that is not on this chip yet is told apart by its address. Its number therefore
    // changes once it has been drawn.
    if (!gpuMesh || gpuMesh->memory.lock() != textures.memory) return reinterpret_cast<std::uintptr_t>(&mesh);
    // Changes that have not been sent to the chip have no number yet. The inverted one only says that the mesh differs.
    return mesh.cornersChanged || mesh.trianglesChanged ? ~gpuMesh->contentId : gpuMesh->contentId;
}

ContentHash GraphicsDevice::Gpu::HashOf(const Painter& painter, const ShaderValues& forAllShaders) {
    ContentHash hash;
    float clip[16];
    painter.view.ClipMatrix(clip);
    hash.AddBytes(clip);
    hash.AddBytes(painter.view.pixels);
    hash.AddBytes(painter.view.position);
    hash.AddBytes(painter.Vertices());
    hash.AddBytes(painter.Indices());
    // Goes through the batches as the painter holds them, before JoinBatches() has merged any.
    for (const Painter::Batch& batch : painter.Batches()) {
        const Material& material = batch.material ? *batch.material : plain;
        const Values values{batch.ownValues, material, forAllShaders};
        const Shader& shader = material.GetShader();
        hash.Add(reinterpret_cast<std::uintptr_t>(&shader));
        hash.Add(std::uint64_t(batch.firstIndex) << 32 | batch.indexCount);
        const Stencil& stencil = batch.stencil;
        // Gives each value bits of its own: the level from bit 0, the change from 8, the sprite
        // masks from 16, casting from 24 and receiving from 32.
        hash.Add(std::uint64_t(stencil.level) | std::uint64_t(stencil.change) << 8 |
                 std::uint64_t(stencil.spriteMasks) << 16 | std::uint64_t(batch.shadowing.casts) << 24 |
                 std::uint64_t(batch.shadowing.receives) << 32);
        hash.AddBytes(stencil.alphaCutoff);
        hash.Add(textures.ContentIdOf(batch.texture ? *batch.texture : white));
        for (const Shader::Property& property : shader.Properties()) {
            const ShaderValues::Value* value = values.Find(property.id);
            // Tells a missing value from one that is there.
            hash.Add(value != nullptr);
            if (!value) continue;
            hash.AddBytes(value->number);
            hash.AddBytes(value->tiling);
            if (value->texture) hash.Add(textures.ContentIdOf(*value->texture));
        }
        // The drawing code reads these itself to set up blending, stencil and depth, so they count
        // even if the shader does not list them as properties.
        for (const char* name : {"_BlendSrc", "_BlendDst", "_BlendOp", "_StencilComp", "_HidesNothing"})
            hash.AddBytes(values.Number(name));
        // Triangles without a mesh are already covered by the painter's vertices and indices. A
        // mesh has its corners elsewhere, and moves by its matrix.
        if (!batch.mesh) continue;
        hash.Add(ContentIdOf(*batch.mesh));
        hash.AddBytes(batch.worldMatrix);
    }
    return hash;
}

void GraphicsDevice::Gpu::SetUniform(const Uniform& uniform, const Values& values, const Texture* mainTexture) {
    const ShaderValues::Value* value = values.Find(uniform.name);
    if (uniform.type == GL_SAMPLER_2D) {
        const Texture* texture = value && value->texture ? value->texture.get() : nullptr;
        // The texture of the batch goes before any value that is set under this name.
        if (uniform.name == ShaderName("_MainTex") && mainTexture) texture = mainTexture;
        glActiveTexture(GLenum(GL_TEXTURE0 + uniform.unit)); // first, since Take() may bind a new texture
        glBindTexture(GL_TEXTURE_2D, textures.Take(texture ? *texture : white).name);
        glActiveTexture(GL_TEXTURE0);
        return;
    }
    Base::Vector4 number = value ? value->number : uniform.standard;
    if (!value) {
        // A uniform without a value of its own may hold the tiling of a texture. It then takes
        // that from the texture's value, and if there is none either, the shader's standard stays.
        if (const ShaderValues::Value* texture = values.Find(uniform.textureOfTiling)) number = texture->tiling;
    }
    switch (uniform.type) {
    case GL_FLOAT: return glUniform1fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC2: return glUniform2fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC3: return glUniform3fv(uniform.location, 1, &number.x);
    case GL_FLOAT_VEC4: return glUniform4fv(uniform.location, 1, &number.x);
    // Whole numbers and switches are stored as floats too, and lose their fraction: 2.7 becomes 2.
    default: return glUniform1i(uniform.location, static_cast<GLint>(number.x));
    }
}

const Program& GraphicsDevice::Gpu::Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                                            Programs::Purpose purpose, float alphaCutoff) {
    // Comes first, because glUniform calls act on the program in use.
    const Program& program = programs.Use(values.material, purpose);
    glUniformMatrix4fv(program.clip, 1, GL_FALSE, clip);
    glUniform1f(program.alphaCutoff, alphaCutoff);
    for (const Uniform& uniform : program.uniforms) SetUniform(uniform, values, batch.texture);
    return program;
}

// Prepare() must have selected this program just before. The eye is the camera's position, or the
// lamp's while the shadow map is drawn.
void GraphicsDevice::Gpu::DrawMesh(const Painter::Batch& batch, const Program& program, Base::Vector3 eye) {
    glUniformMatrix4fv(program.place, 1, GL_FALSE, batch.worldMatrix.m);
    glUniform3f(program.eye, eye.x, eye.y, eye.z);
    Draw(*batch.mesh);
}

bool GraphicsDevice::Gpu::DrawShadows(const Painter& painter, const ShadowSettings& settings,
                                      const ShaderValues& forAllShaders) {
    if (settings.ShadowQuality == ShadowSettings::Quality::None) return false;
    const ShaderValues::Value* light = forAllShaders.Find("_LightDirection");
    // If the game sets no light direction, the one that the Lit shader declares is used.
    const Base::Vector4 toLamp = light ? light->number : Shader::Named("Lit")->Find("_LightDirection")->standard;
    const auto lamp = ViewOfLamp(painter, {toLamp.x, toLamp.y, toLamp.z}, settings);
    if (!lamp) return false;
    // Made when shadows are first needed, and then kept for later frames.
    if (!shadowMap) shadowMap = std::make_unique<ShadowMap>();
    shadowMap->Begin(*lamp, settings);
    float clip[16];
    lamp->ClipMatrix(clip);
    for (const Painter::Batch& batch : painter.Batches()) {
        // Meshes that are ShadowsOnly pass here and are skipped in DrawBatches().
        if (!batch.mesh || batch.shadowing.casts == ShadowCasting::Off) continue;
        constexpr float opaque = 0.5f; // pixels with more alpha throw a shadow
        // Only a material with holes needs its texture for the shape.
        const Values batchValues{batch.ownValues, *batch.material, forAllShaders};
        // Without holes, the plain solid material does for the shape, and the renderer's own
        // values are left out with it.
        const Values values =
            batchValues.Number("_HasHoles") != 0 ? batchValues : Values{nullptr, solid, forAllShaders};
        DrawMesh(batch, Prepare(batch, values, clip, Programs::Purpose::Shape, opaque), lamp->position);
    }
    shadowMap->End();
    return true;
}

void GraphicsDevice::Gpu::SetStencil(const Stencil& stencil, const Values& values) {
    using Change = Stencil::Change;
    const bool isVisible = stencil.change == Change::None;
    // Batches that change the stencil leave no colour behind.
    glColorMask(isVisible, isVisible, isVisible, isVisible);
    if (stencil.change == Change::AddSpriteMask) {
        // Writes the mask bit alone and whatever the level is, so nested levels stay as they are.
        glStencilMask(SpriteMaskBit);
        glStencilFunc(GL_ALWAYS, SpriteMaskBit, SpriteMaskBit);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        return;
    }
    glStencilMask(LevelBits);
    // The level changes only where the test below passes. Raising from level 1 turns a pixel from
    // 1 into 2, or from 0x81 into 0x82 inside a sprite mask, as the write mask protects the
    // highest bit.
    glStencilOp(GL_KEEP, GL_KEEP, isVisible ? GL_KEEP : stencil.change == Change::RaiseLevel ? GL_INCR : GL_DECR);
    GLenum test = GL_EQUAL;
    if (isVisible) {
        const int comparison = static_cast<int>(values.Number("_StencilComp"));
        // Returns before the sprite masks are looked at, so these have no effect on such a
        // material.
        if (comparison == StencilComp::Always) return glStencilFunc(GL_ALWAYS, 0, 0);
        if (comparison == StencilComp::Outside) test = GL_NOTEQUAL;
    }
    // At level 2 with ShowInside, the reference is 0x82 and all eight bits are compared: a pixel
    // with 0x82 passes, one with 0x02 does not. For sprites shown outside, the highest bit stays 0
    // in the reference. If masks are ignored, that bit is not compared at all.
    GLuint bits = LevelBits, reference = stencil.level;
    if (stencil.spriteMasks != SpriteMasks::Ignored) {
        bits |= SpriteMaskBit;
        if (stencil.spriteMasks == SpriteMasks::ShowInside) reference |= SpriteMaskBit;
    }
    glStencilFunc(test, GLint(reference), bits);
}

/// Two frames are equal if the same things were drawn into the same surfaces.
void GraphicsDevice::Gpu::AddToFrameHash(GpuTexture& surface, const Painter& painter, Clear clear,
                                         Base::Color background, const ShaderValues& forAllShaders) {
    ContentHash hash = HashOf(painter, forAllShaders);
    hash.Add(static_cast<std::uint64_t>(clear));
    hash.AddBytes(background);
    const bool coversAll =
        painter.view.pixels.width >= float(surface.width) && painter.view.pixels.height >= float(surface.height);
    if (clear != Clear::Color || !coversAll) hash.Add(surface.contentId); // the old content stays visible
    // The surface's number now stands for all that is visible in it. A later pass that does not
    // replace everything builds on it, so a difference in an early pass carries through to the
    // last.
    surface.contentId = hash.Number();
    stillness.frame.Add(surface.name);
    stillness.frame.Add(surface.contentId);
}

void GraphicsDevice::Gpu::DrawBatches(const Painter& painter, const ShaderValues& forAllShaders, bool hasShadows,
                                      Statistics& statistics) {
    // The batches returned here count their indices in the new list, so that list has to be sent,
    // not the painter's own.
    const auto [indices, batches] = JoinBatches(painter);

    glBindVertexArray(vertexArray);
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
        const Material& material = batch.material ? *batch.material : plain;
        // Counts changes from one drawn batch to the next, not different materials: the order A,
        // A, B, A makes three.
        if (std::exchange(lastMaterial, &material) != &material) ++statistics.setPasses;
        const Values values{batch.ownValues, material, forAllShaders};
        const bool isShaded = hasShadows && batch.shadowing.receives;
        // A cutoff comes first: such a batch needs only its outline, even if it could receive
        // shadows.
        const Program& program = Prepare(batch, values, clip,
                                         batch.stencil.alphaCutoff > 0 ? Programs::Purpose::Shape
                                         : isShaded                    ? Programs::Purpose::Shaded
                                                                       : Programs::Purpose::Picture,
                                         batch.stencil.alphaCutoff);
        SetStencil(batch.stencil, values);
        glBlendFunc(Code(BlendFactors, values.Number("_BlendSrc")), Code(BlendFactors, values.Number("_BlendDst")));
        glBlendEquation(Code(BlendOperations, values.Number("_BlendOp")));
        if (batch.mesh) {
            if (isShaded) shadowMap->SetUniforms(program);
            // A mesh that hides nothing is still tested against the depth of others, but leaves
            // none itself.
            glDepthMask(values.Number("_HidesNothing") == 0);
            DrawMesh(batch, program, painter.view.position);
            // Has to be on again, since it also decides whether clearing the depth has an effect.
            glDepthMask(true);
            statistics.vertices += static_cast<int>(batch.mesh->corners.size());
            continue;
        }
        ++statistics.batches;
        // With an index buffer bound, the pointer is an offset in bytes: a batch that starts at
        // index 6 begins at byte 24.
        glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.firstIndex * sizeof(std::uint32_t)));
    }
    statistics.calls += static_cast<int>(batches.size());
    statistics.vertices += static_cast<int>(painter.Vertices().size());
}

} // namespace Engine
