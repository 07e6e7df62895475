#pragma once

#include "engine/drawing/GpuStopwatch.h"
#include "engine/drawing/GpuTextures.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Programs.h"
#include "engine/drawing/ShadowMap.h"
#include "engine/drawing/Stillness.h"

namespace Engine {

/// Puts on the chip what painters have gathered.
struct GraphicsDevice::Gpu {
    explicit Gpu(bool mayTakeBlocks);
    ~Gpu();

    Textures textures;
    Programs programs;
    std::unique_ptr<GpuTexture> frame;
    std::unique_ptr<ShadowMap> shadowMap; // as long as there are shadows
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    GpuStopwatch stopwatch;
    Texture white{1, 1};
    const Material plain, solid{"Solid"};
    Stillness stillness;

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
    void Note(GpuTexture& surface, const Painter& painter, Clear clear, Base::Color background,
              const ShaderValues& forAllShaders);
    std::uint64_t LookOf(const Mesh& mesh);
    void Tell(const Uniform& uniform, const Values& values, const Texture* mainTexture);
    /// What is drawn next looks as the batch says.
    const Program& Prepare(const Painter::Batch& batch, const Values& values, const float (&clip)[16],
                           Programs::Purpose purpose, float alphaCutoff);
    void DrawBody(const Painter::Batch& batch, const Program& program, Base::Vector3 eye);
    /// Whether there are any.
    bool DrawShadows(const Painter& painter, const ShadowSettings& settings, const ShaderValues& forAllShaders);
    void SetStencil(const Painter::Stencil& stencil, const Values& values);
    void DrawBatches(const Painter& painter, const ShaderValues& forAllShaders, bool hasShadows,
                     Statistics& statistics);
};

} // namespace Engine
