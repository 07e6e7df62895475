#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Shadows.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace Engine {

class Material;
class Mesh;
class ShaderValues;
struct Shape;
class Texture;

struct Vertex {
    Base::Vector3 position; // in the world
    Base::Vector2 uv;       // 0 to 1 from the lower left corner of the texture
    Base::Color color;      // not multiplied by its alpha
};

/// Whether things show inside or outside a mask.
enum class MaskSide : std::uint8_t { Inside, Outside };

/// What the sprite masks of the scene mean to a thing.
enum class SpriteMasks : std::uint8_t { Ignored, ShowInside, ShowOutside };
ENUM_NAMES(SpriteMasks, Ignored, ShowInside, ShowOutside);

/// Collects what one camera sees, in the order in which it is drawn, and joins what can be drawn in one go. Textures
/// and materials must stay until the camera's picture is done.
class Painter {
public:
    explicit Painter(const View& view);
    Painter(Painter&&) noexcept;
    ~Painter();

    View view;

    /// Begins anew for another view, and saves the memory that it has.
    void Reset(const View& newView);

    /// An empty shape to build what is drawn next in.
    Shape& NewShape();

    /// Without a texture the triangles are white. `own` overrides values of the material.
    void Draw(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles, const Texture* texture,
              const Material& material, const ShaderValues* own = nullptr);
    /// A mesh that stands where the matrix says. It must stay until the camera's picture is done.
    void Draw(const Mesh& mesh, const Base::Matrix& place, const Material& material, const ShaderValues* own = nullptr,
              Shadowing shadowing = {});

    /// Until PopMask() things show only inside, or outside, of what `drawShape` draws; the shape itself does not show.
    /// Masks may be nested.
    void PushMask(const std::function<void()>& drawShape, MaskSide side = MaskSide::Inside);
    void PopMask();
    static constexpr int DeepestMask = 127;

    /// Adds a shape to the scene's sprite masks. They have to be complete before the first thing that heeds them.
    void AddSpriteMask(const std::function<void()>& drawShape, float alphaCutoff);
    /// Holds for what is drawn from now on.
    void Heed(SpriteMasks masks) { stencil.spriteMasks = masks; }

    /// How the masks decide whether a pixel is drawn, and what the pixel does to them.
    struct Stencil {
        enum class Change : std::uint8_t { None, Deeper, Higher, AddSpriteMask };

        std::uint8_t level = 0; // the number of masks that the pixel lies in
        Change change = Change::None;
        SpriteMasks spriteMasks = SpriteMasks::Ignored;
        float alphaCutoff = 0; // of shapes: what is less opaque does not belong to them
        friend bool operator==(const Stencil&, const Stencil&) = default;
    };
    /// Triangles that are drawn with one call.
    struct Batch {
        std::uint32_t firstIndex, indexCount;
        const Texture* texture;
        const Material* material; // none: a plain shape that does not show
        const ShaderValues* own;
        Stencil stencil;
        const Mesh* mesh = nullptr; // instead of triangles of the painter's own
        Base::Matrix place = {};
        Shadowing shadowing = {};
    };
    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }

private:
    void Add(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles, const Batch& how);
    void DrawShape(const std::function<void()>& drawShape, Stencil how);
    /// Changes the level of every pixel that lies in all present masks.
    void ChangeWholeLevel(Stencil::Change change);

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Batch> batches;
    std::unique_ptr<Shape> shape;
    Stencil stencil;
};

} // namespace Engine
