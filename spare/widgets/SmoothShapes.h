#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Mesh.h"
#include "engine/ui/Graphic.h"

#include <memory>
#include <optional>
#include <vector>

// Areas and frames with round corners for any outline, for shapes that are only known at run time. The game does not
// use them: its panels are pictures.
namespace Geometry {

enum class MeshBuilderAutoshape { None, TriangleStrip };
ENUM_NAMES(MeshBuilderAutoshape, None, TriangleStrip);

/// Collects flat shapes. Can connect the vertices of a strip to triangles by itself. For 3D objects use
/// Engine::MeshBuilder.
class MeshBuilder {
public:
    std::vector<Base::Vector3> Vertices;
    std::vector<std::uint32_t> Triangles;
    std::vector<Base::Vector2> Uvs;
    std::vector<Base::Color> Colors;
    Base::Vector2 DefaultUv;
    Base::Color DefaultColor;

    /// Begins a new strip, even if the shape does not change.
    MeshBuilder& SetAutoshape(MeshBuilderAutoshape shape);
    MeshBuilder& ApplyAutoshape() { return SetAutoshape(autoshape); }
    MeshBuilder& AddVertex(Base::Vector3 vertex) { return AddVertex(vertex, DefaultUv, DefaultColor); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Vector2 uv) { return AddVertex(vertex, uv, DefaultColor); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Color color) { return AddVertex(vertex, DefaultUv, color); }
    MeshBuilder& AddVertex(Base::Vector3 vertex, Base::Vector2 uv, Base::Color color);
    MeshBuilder& AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);

    std::shared_ptr<Engine::Mesh> Build() const;
    /// Replaces the contents of the mesh. It gets no normals.
    void Fill(Engine::Mesh& mesh) const;
    void Clear();

private:
    MeshBuilderAutoshape autoshape = MeshBuilderAutoshape::None;
    int verticesInStrip = 0;
};

using Outline = std::vector<Base::Vector2>;

/// Settings for corners, padding and strips. All lengths are in units of the object.
struct SmoothSettings {
    float Padding = 3; // outwards
    float Margin = 3, SmoothRadius = 8;
    float SmoothAreaRadius = 15, ShapePreferedRadius = 4; // for the conjugate meshes
    float StrokeWidth = 8;
    std::int32_t SmoothSegmentsLimit = 20; // per corner, up to 100
    float SmoothSegmentLength = 1;
    /// Merges edges that are shorter than ReshaperThreshold into their neighbours.
    bool ReshaperEnabled = false;
    float ReshaperThreshold = 20;

    bool operator==(const SmoothSettings&) const = default;
    void Describe(Base::Fields& f);
};

/// Fills the first polygon, which must be counter-clockwise, without its holes, which must be clockwise. The padding
/// makes the polygon and the holes larger.
class SmoothPolygonMeshBase : public Engine::Graphic {
public:
    const SmoothSettings& Settings() const { return settings; }
    void SetSettings(SmoothSettings value);
    /// Resets all settings except StrokeWidth and ReshaperThreshold.
    void RefreshSmoothToDefault() {
        SmoothSettings defaults = Defaults();
        defaults.StrokeWidth = settings.StrokeWidth;
        defaults.ReshaperThreshold = settings.ReshaperThreshold;
        SetSettings(defaults);
    }

    void AddPolygon(Outline points) { Add(polygons, std::move(points), "[Match3] Failed to add polygon"); }
    void AddHole(Outline points) { Add(holes, std::move(points), "[Match3] Failed to add hole polygon"); }
    void RemoveAllPolygons() {
        polygons.clear();
        Redraw();
    }
    void RemoveAllHoles() {
        holes.clear();
        Redraw();
    }
    void Clear() {
        RemoveAllPolygons();
        RemoveAllHoles();
    }

    /// Returns the mesh in the space of the object.
    virtual MeshBuilder GenerateMesh() const;

    static Outline ReshapePolygon(const Outline& points, float threshold);
    /// Returns the intersection of two infinite lines, or nothing if they are parallel.
    static std::optional<Base::Vector2> CalculateLinesCrossPoint(Base::Vector2 line1Start, Base::Vector2 line1End,
                                                                 Base::Vector2 line2Start, Base::Vector2 line2End);

    void Describe(Base::Fields& f) override;

protected:
    struct Corner {
        Base::Vector2 point, toNext, toPrevious, bisector;
        float turn;                    // -1 where it turns right, else 1
        float halfAngle, sine, cosine; // half of the angle between the edges, in radians
        float padding;
        bool isOutward;
    };
    /// Returns nothing if the corner is nearly straight, or has no angle.
    std::optional<Corner> CornerOf(const Outline& points, std::size_t index, bool isHole) const;

    struct Arc {
        Base::Vector2 from, to, center;
        float radius;
        Base::Vector2 singlePoint; // the only point if there is no radius
    };
    Arc SmoothArc(const Corner& corner) const;
    Arc ConjugateArc(const Corner& corner, float padding) const;
    /// Returns into how many segments the arc is divided.
    int StepsOf(float radius, const Corner& corner) const;
    static Base::Vector2 PointOf(const Arc& arc, float radius, int step, int steps);

    virtual Arc ArcOf(const Corner& corner) const = 0;
    /// If this is false, the outline stays as it is.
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

/// Rounds the corners of the padded outline. The radius grows with the margin.
class SmoothPolygonMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override { return SmoothArc(corner); }
};

/// Rounds each corner with the circle that fits into it.
class SmoothPolygonRadialMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override;
};

/// Rounds all corners from the same distance on, so that a shape fits into the hole of another one.
class SmoothPolygonConjugateMesh final : public SmoothPolygonMeshBase {
    Arc ArcOf(const Corner& corner) const override { return ConjugateArc(corner, corner.padding); }
    bool IsRounded() const override { return settings.Padding != 0 || settings.SmoothAreaRadius != 0; }
};

/// Strip outside of the outline that SmoothPolygonMesh fills.
class SmoothStrokeMesh : public SmoothPolygonMeshBase {
public:
    MeshBuilder GenerateMesh() const override;

protected:
    Arc ArcOf(const Corner& corner) const override { return SmoothArc(corner); }
    virtual void AddCorner(MeshBuilder& builder, const Corner& corner, bool isHole) const;

private:
    void GenerateStrokeMesh(MeshBuilder& builder, const Outline& points, bool isHole) const;
};

/// Strip along the outline that SmoothPolygonConjugateMesh fills.
class SmoothStrokeConjugateMesh final : public SmoothStrokeMesh {
public:
    SmoothStrokeConjugateMesh() { settings = Defaults(); }

private:
    SmoothSettings Defaults() const override { return {.StrokeWidth = 3}; }
    bool IsRounded() const override { return settings.Padding != 0 || settings.SmoothAreaRadius != 0; }
    void AddCorner(MeshBuilder& builder, const Corner& corner, bool isHole) const override;
};

} // namespace Geometry
