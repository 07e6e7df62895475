#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Mesh.h"
#include "engine/ui/Graphic.h"

#include <memory>
#include <optional>
#include <vector>

/// Plates and frames of any outline with round corners, for screens that know it only when they run. Nobody has needed
/// one so far: other plates are pictures.
namespace Geometry {

enum class MeshBuilderAutoshape { None, TriangleStrip };
ENUM_NAMES(MeshBuilderAutoshape, None, TriangleStrip);

/// Collects flat shapes, and joins the corners of a band by itself. Bodies come from an Engine::MeshBuilder.
class MeshBuilder {
public:
    std::vector<Base::Vector3> Vertices;
    std::vector<std::uint32_t> Triangles;
    std::vector<Base::Vector2> Uvs;
    std::vector<Base::Color> Colors;
    Base::Vector2 DefaultUv;
    Base::Color DefaultColor;

    /// Begins another band, also with the shape it has.
    MeshBuilder& SetAutoshape(MeshBuilderAutoshape shape);
    MeshBuilder& ApplyAutoshape() { return SetAutoshape(autoshape); }
    MeshBuilder& AddVertex(Base::Vector3 vertex) { return AddVertex(vertex, DefaultUv, DefaultColor); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Vector2 uv) { return AddVertex(vertex, uv, DefaultColor); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Color color) { return AddVertex(vertex, DefaultUv, color); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Vector2 uv, Base::Color color);
    MeshBuilder& AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);

    std::shared_ptr<Engine::Mesh> Build() const;
    /// In place of what the mesh holds. It faces nowhere.
    void Fill(Engine::Mesh& mesh) const;
    void Clear();

private:
    MeshBuilderAutoshape autoshape = MeshBuilderAutoshape::None;
    int inBand = 0;
};

using Outline = std::vector<Base::Vector2>;

struct SmoothSettings {
    float Padding = 3; // outwards
    float Margin = 3, SmoothRadius = 8;
    float SmoothAreaRadius = 15, ShapePreferedRadius = 4; // of the conjugate ones
    float StrokeWidth = 8;
    std::int32_t SmoothSegmentsLimit = 20; // of a corner, up to 100
    float SmoothSegmentLength = 1;
    /// Edges that are shorter are merged into their neighbours first.
    bool ReshaperEnabled = false;
    float ReshaperThreshold = 20;

    bool operator==(const SmoothSettings&) const = default;
    void Describe(Base::Fields& f);
};

/// Shows the first outline, which runs counter-clockwise, without its holes, which run clockwise. All are moved away
/// from their inside by the padding.
class SmoothPolygonMeshBase : public Engine::Graphic {
public:
    const SmoothSettings& Settings() const { return settings; }
    void SetSettings(SmoothSettings value);
    /// All but the width of a band.
    void RefreshSmoothToDefault() {
        SmoothSettings usual = Defaults();
        usual.StrokeWidth = settings.StrokeWidth;
        usual.ReshaperThreshold = settings.ReshaperThreshold;
        SetSettings(usual);
    }

    void AddPolygon(Outline points) { Add(polygons, std::move(points), "[Match3] Failed to add polygon"); }
    void AddHole(Outline points) { Add(holes, std::move(points), "[Match3] Failed to add hole polygon"); }
    void RemoveAllPolygons() { polygons.clear(), Redraw(); }
    void RemoveAllHoles() { holes.clear(), Redraw(); }
    void Clear() { RemoveAllPolygons(), RemoveAllHoles(); }

    /// What it shows, in its own space.
    virtual MeshBuilder GenerateMesh() const;

    static Outline ReshapePolygon(const Outline& points, float threshold);
    /// Of two endless lines; none when they are parallel.
    static std::optional<Base::Vector2> CalculateLinesCrossPoint(Base::Vector2 line1Start, Base::Vector2 line1End,
                                                                 Base::Vector2 line2Start, Base::Vector2 line2End);

    void Describe(Base::Fields& f) override;

protected:
    struct Corner {
        Base::Vector2 point, toNext, toPrevious, bisector;
        float turn; // -1 where it turns right, else 1
        float sine, cosine, angle;
        float padding;
        bool isOutward;
    };
    /// None for one that is nearly straight, or has no angle at all.
    std::optional<Corner> CornerOf(const Outline& points, std::size_t index, bool isHole) const;

    struct Arc {
        Base::Vector2 from, to, center;
        float radius;
        Base::Vector2 alone; // is all there is when there is no radius
    };
    Arc SmoothArc(const Corner& corner) const;
    Arc ConjugateArc(const Corner& corner, float padding) const;
    int StepsOf(float radius, const Corner& corner) const;
    static Base::Vector2 PointOf(const Arc& arc, float radius, int step, int steps);

    virtual Arc ArcOf(const Corner& corner) const = 0;
    /// Without rounding the outline stays as it is.
    virtual bool IsRounded() const { return settings.Padding != 0 || settings.SmoothRadius != 0; }
    virtual SmoothSettings Defaults() const { return {}; }
    Outline Reshaped(const Outline& points) const;

    void Build(std::vector<Part>& parts) const override;

    SmoothSettings settings;
    std::vector<Outline> polygons, holes;

private:
    void Add(std::vector<Outline>& list, Outline points, const char* error);
    Outline GenerateRoundedPolygon(const Outline& points, bool isHole) const;
};

/// The padded corners are rounded off; the radius grows with the margin.
class SmoothPolygonMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override { return SmoothArc(corner); }
};

/// Each corner turns around the circle that fits into it.
class SmoothPolygonRadialMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override;
};

/// All corners begin to turn at the same distance, so that a shape fits into the hole of another.
class SmoothPolygonConjugateMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override { return ConjugateArc(corner, corner.padding); }
    bool IsRounded() const override { return settings.Padding != 0 || settings.SmoothAreaRadius != 0; }
};

/// A band outside of the outline that SmoothPolygonMesh fills.
class SmoothStrokeMesh : public SmoothPolygonMeshBase {
public:
    MeshBuilder GenerateMesh() const override;

protected:
    Arc ArcOf(const Corner& corner) const override { return SmoothArc(corner); }
    virtual void AddCorner(MeshBuilder& builder, const Corner& corner, bool isHole) const;

private:
    void GenerateStrokeMesh(MeshBuilder& builder, const Outline& points, bool isHole) const;
};

/// A band along the outline that SmoothPolygonConjugateMesh fills.
class SmoothStrokeConjugateMesh final : public SmoothStrokeMesh {
public:
    SmoothStrokeConjugateMesh() { settings = Defaults(); }

private:
    SmoothSettings Defaults() const override { return {.StrokeWidth = 3}; }
    bool IsRounded() const override { return settings.Padding != 0 || settings.SmoothAreaRadius != 0; }
    void AddCorner(MeshBuilder& builder, const Corner& corner, bool isHole) const override;
};

} // namespace Geometry
