#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Shadows.h"

#include <array>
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
    Base::Vector2 uv;       // 0 to 1, from the lower left corner of the texture
    Base::Color color;      // not multiplied by its alpha
};

/// Whether something is visible inside or outside a mask.
enum class MaskSide : std::uint8_t { Inside, Outside };

/// How the sprite masks of the scene affect a renderer.
enum class SpriteMasks : std::uint8_t { Ignored, ShowInside, ShowOutside };
ENUM_NAMES(SpriteMasks, Ignored, ShowInside, ShowOutside);

/// Collects what one camera sees, in the order in which it is drawn, and joins what can be drawn with one call.
/// Textures and materials must exist until the camera's picture is drawn.
class Painter {
public:
    explicit Painter(const View& view);
    Painter(Painter&&) noexcept;
    ~Painter();

    View view;

    /// Clears the painter for another view. It keeps its memory for that.
    void Reset(const View& newView);

    /// Returns an empty shape, in which the caller can build what it draws next.
    Shape& NewShape();

    /// Adds triangles. Without a texture they are white. `ownValues` override those of the material.
    void Draw(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles, const Texture* texture,
              const Material& material, const ShaderValues* ownValues = nullptr);
    /// Adds a mesh, placed by the matrix. It must exist until the camera's picture is drawn.
    void Draw(const Mesh& mesh, const Base::Matrix& worldMatrix, const Material& material,
              const ShaderValues* ownValues = nullptr, Shadowing shadowing = {});

    /// Until PopMask(), things are visible only inside, or outside, of what `drawShape` draws. The shape itself is not
    /// visible. Masks may be nested.
    void PushMask(const std::function<void()>& drawShape, MaskSide side = MaskSide::Inside);
    void PopMask();
    /// Number of masks that can be nested. PushMask() throws if there are more.
    static constexpr int MaxMasks = 127;

    /// Adds a shape to the scene's sprite masks. All of them must be added before the first renderer that they affect.
    void AddSpriteMask(const std::function<void()>& drawShape, float alphaCutoff);
    /// Sets how sprite masks affect what is drawn from now on.
    void SetSpriteMasks(SpriteMasks masks) { stencil.spriteMasks = masks; }

    /// How masks decide whether a pixel is drawn, and how the pixel changes the masks.
    struct Stencil {
        enum class Change : std::uint8_t { None, RaiseLevel, LowerLevel, AddSpriteMask };

        std::uint8_t level = 0; // number of masks around the pixel
        Change change = Change::None;
        SpriteMasks spriteMasks = SpriteMasks::Ignored;
        float alphaCutoff = 0; // for the shape of a mask: pixels with less alpha do not belong to it
        friend bool operator==(const Stencil&, const Stencil&) = default;
    };
    /// Triangles that are drawn with one call.
    struct Batch {
        std::uint32_t firstIndex, indexCount;
        const Texture* texture;
        const Material* material; // null: invisible triangles that only change masks
        const ShaderValues* ownValues;
        Stencil stencil;
        const Mesh* mesh = nullptr; // drawn instead of the painter's own triangles
        Base::Matrix worldMatrix = {};
        Shadowing shadowing = {};

        /// True if one call can draw the triangles of both.
        bool LooksLike(const Batch& other) const {
            return texture == other.texture && material == other.material && ownValues == other.ownValues &&
                   stencil == other.stencil;
        }
    };
    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }

private:
    void Add(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles, const Batch& settings);
    void DrawShape(const std::function<void()>& drawShape, Stencil maskStencil);
    /// Rectangle that contains all pixels of a mask: lower left corner, lower right, upper left, upper right.
    using Area = std::array<Base::Vector3, 4>;
    Area WholeView() const;
    /// Returns the area of the vertices from `first` on.
    Area AreaFrom(std::size_t first) const;
    /// Raises or lowers the level of the pixels in this area that are inside all present masks.
    void ChangeLevel(const Area& area, Stencil::Change change);

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Batch> batches;
    std::unique_ptr<Shape> shape;
    Stencil stencil;
    std::vector<Area> maskAreas; // of the masks around what is drawn now
};

} // namespace Engine
