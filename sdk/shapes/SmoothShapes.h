#pragma once

#include "engine/ui/Graphic.h"
#include "sdk/shapes/Outlines.h"

/// Figures for the UI with rounded corners, which fill an outline or run along it.
namespace Geometry {

/// A corner of an outline, seen from its point.
struct Corner {
    Base::Vector2 point, toNext, toPrevious, bisector; // directions
    float turn;                                        // 1 to the left, -1 to the right
    float halfAngle;                                   // between the edges
    bool isHole;

    bool IsOutward() const { return (turn > 0) != isHole; }
};

/// From one point to the other around the centre.
struct Arc {
    Base::Vector2 center, from, to;
    float radius, halfAngle;
};

/// After a change of its fields: Redraw().
class SmoothShape : public Engine::Graphic {
public:
    /// In the object's own space; the outline runs counter-clockwise and the holes clockwise.
    Outline outline;
    std::vector<Outline> holes;

    float Padding = 3; // outwards, and into the holes
    int SmoothSegmentsLimit = 20;
    float SmoothSegmentLength = 1;
    float ReshaperThreshold = 0; // shorter edges go before corners are rounded

    void Describe(Base::Fields& f) override;

protected:
    void Build(std::vector<Part>& parts) const override;
    virtual Arc Round(const Corner& corner) const = 0;
    /// Corners stay as they are.
    virtual bool IsSharp() const = 0;

    /// Without those that are hardly any.
    std::vector<Corner> CornersOf(const Outline& points, bool isHole) const;
    int StepsOf(float radius, float halfAngle) const;
    static Base::Vector2 PointOn(const Arc& arc, float share, float radius);
    Outline PointsOf(const Arc& arc) const;

    /// The two edges of a stroke around a corner.
    struct Band {
        Outline inner, outer;
    };
    template <class BandOf>
    void BuildStroke(std::vector<Part>& parts, BandOf&& bandOf) const;
};

/// Corners become rounder with the padding.
class SmoothPolygonMesh : public SmoothShape {
public:
    float Margin = 3, SmoothRadius = 8;
    void Describe(Base::Fields& f) override;

protected:
    Arc Round(const Corner& corner) const override;
    bool IsSharp() const override { return Padding == 0 && SmoothRadius == 0; }
};

/// Arcs have their centres on the circle that lies in the corner, whatever the padding.
class SmoothPolygonRadialMesh : public SmoothShape {
public:
    float SmoothRadius = 8;
    void Describe(Base::Fields& f) override;

protected:
    Arc Round(const Corner& corner) const override;
    bool IsSharp() const override { return Padding == 0 && SmoothRadius == 0; }
};

/// Arcs begin and end at the same places of the edges, whatever the padding: a figure and its frame bend together.
class SmoothPolygonConjugateMesh : public SmoothShape {
public:
    float SmoothAreaRadius = 15, ShapePreferedRadius = 4;
    void Describe(Base::Fields& f) override;

protected:
    Arc Round(const Corner& corner) const override { return Round(corner, corner.isHole ? -Padding : Padding); }
    Arc Round(const Corner& corner, float padding) const;
    bool IsSharp() const override { return Padding == 0 && SmoothAreaRadius == 0; }
};

/// A line along the outside of a SmoothPolygonMesh.
class SmoothStrokeMesh : public SmoothPolygonMesh {
public:
    float StrokeWidth = 8;
    void Describe(Base::Fields& f) override;

protected:
    void Build(std::vector<Part>& parts) const override;
};

/// A line on the edge of a SmoothPolygonConjugateMesh.
class SmoothStrokeConjugateMesh : public SmoothPolygonConjugateMesh {
public:
    float StrokeWidth = 3;
    void Describe(Base::Fields& f) override;

protected:
    void Build(std::vector<Part>& parts) const override;
};

} // namespace Geometry
