#pragma once

#include "engine/drawing/GpuStopwatch.h"
#include "engine/drawing/GpuTextures.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Programs.h"
#include "engine/drawing/ShadowMap.h"
#include "engine/drawing/Stillness.h"

namespace Engine {

/// The part of GraphicsDevice that calls OpenGL.
struct GraphicsDevice::Gpu {
    explicit Gpu(bool mayTakeBlocks);
    ~Gpu();

    Textures textures;
    Programs programs;
    std::unique_ptr<GpuTexture> frame;
    std::unique_ptr<ShadowMap> shadowMap; // null while there are no shadows
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    GpuStopwatch stopwatch;
    Texture white{1, 1};
    const Material plain, solid{"Solid"};
    Stillness stillness;

    /// Draws a mesh. Copies it to the chip first if it has changed.
    void Draw(const Mesh& mesh);

    /// Finds the value that a shader reads under a name: the renderer's own one, the material's, or the one for all
    /// shaders.
    struct Values {
        const ShaderValues* ownValues;
        const Material& material;
        const ShaderValues& forAllShaders;

        const ShaderValues::Value* Find(ShaderName name) const {
            const ShaderValues::Value* found = ownValues ? ownValues->Find(name) : nullptr;
            if (!found) found = material.Find(name);
            return found ? found : forAllShaders.Find(name);
        }
        float Number(ShaderName name) const {
            const ShaderValues::Value* found = Find(name);
            return found ? found->number.x : material.Float(name);
        }
    };

    /// Returns a hash of everything that decides how the painter's triangles and meshes look.
    ContentHash HashOf(const Painter& painter, const ShaderValues& forAllShaders);
    /// Adds what is drawn into a surface to the hash of the frame.
    void AddToFrameHash(GpuTexture& surface, const Painter& painter, Clear clear, Base::Color background,
                        const ShaderValues& forAllShaders);
    std::uint64_t ContentIdOf(const Mesh& mesh);
    void SetUniform(const Uniform& uniform, const Values& values, const Texture* mainTexture);
    /// Selects the shader program for a batch, and sets its values.
    const Program& Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                           Programs::Purpose purpose, float alphaCutoff);
    void DrawMesh(const Painter::Batch& batch, const Program& program, Base::Vector3 eye);
    /// Draws the shadow map. Returns false if there are no shadows.
    bool DrawShadows(const Painter& painter, const ShadowSettings& settings, const ShaderValues& forAllShaders);
    void SetStencil(const Painter::Stencil& stencil, const Values& values);
    void DrawBatches(const Painter& painter, const ShaderValues& forAllShaders, bool hasShadows,
                     Statistics& statistics);
};

} // namespace Engine
