/*
 * Turns a modelled scene object into a StoneConfig. Each mesh is read as a body in the space of
 * the model, the figure is moved behind the pieces, and the pieces are then compared pairwise to
 * find neighbours and faces that other bodies cover. Coplanar triangles are joined to larger
 * faces, and the figure's vertices get a rough and a polished position. The overload with file
 * names wraps this conversion: it loads a template, converts a living copy, and writes the result
 * as JSON.
 */
#include "minigames/sculpting/StoneConfigPreparer.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Mesh.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/FigureView.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <stdexcept>

namespace QuonMinigames::DigIt {

using Base::Vector3;
using Face = StoneConfigPiece::Face;

namespace {

constexpr float near = 1e-4f; // distance that counts as zero

struct Body {
    // Belongs to the model, which must stay alive until ReadSculpture() has used it.
    const Engine::MeshRenderer* renderer;
    std::string name;
    Base::Color color;
    std::vector<TriangleData> triangles;

    // Tests the point against the plane of each triangle, so the answer holds for convex bodies.
    // Points up to `near` outside still count.
    bool Contains(Vector3 point) const {
        return std::ranges::all_of(triangles, [&](const TriangleData& triangle) {
            return Base::Dot(triangle.normal, point - triangle.corners[0]) < near;
        });
    }
};

/// Returns true if a triangle is too thin to have a direction.
bool IsSliver(const std::array<Vector3, 3>& corners) {
    // Flat triangles are recognised by an angle of 179 degrees or more, or by two corners that
    // coincide. Their normal would be mostly rounding error, and would mislead the tests for
    // touching and coplanar triangles.
    constexpr float straight = -0.99985f; // cosine of 179 degrees
    for (std::size_t i = 0; i < 3; ++i) {
        const Vector3 toNext = corners[(i + 1) % 3] - corners[i], toPrevious = corners[(i + 2) % 3] - corners[i];
        if (toNext.Length() < near || Base::Dot(toNext.Normalized(), toPrevious.Normalized()) <= straight) return true;
    }
    return false;
}

/// Returns the mesh with its original vertex colours, which FigureView replaces by the light on the figure.
const Engine::Mesh& MeshOf(const Engine::MeshRenderer& renderer) {
    const auto* view = renderer.Object().Get<FigureView>();
    return view && view->TheFigure() ? view->TheFigure()->Surface() : *renderer.mesh;
}

/// Returns the vertex colour; white means unpainted, and counts as black.
Base::Color ColorOf(const Engine::Mesh::Vertex& corner) {
    // Alpha is left out of the comparison, as it holds light rather than paint; see
    // ReadSculpture().
    const Base::Color color = corner.color.WithAlpha(1);
    return color == Base::Color::White ? Base::Color::Black : color;
}

/// Reads a body of the model; its triangles are in the space of the model.
Body Read(const Engine::MeshRenderer& renderer, const Engine::SceneObject& model) {
    const Engine::SceneObject& object = renderer.Object();
    const Engine::Mesh& mesh = MeshOf(renderer);
    const auto& corners = mesh.Vertices();
    // The first vertex speaks for the whole body, so a piece must be painted in one colour.
    Body body{&renderer, object.Name(), corners.empty() ? Base::Color::Black : ColorOf(corners[0]), {}};
    const auto& indices = mesh.Triangles();
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        TriangleData triangle;
        Vector3 outward;
        for (std::size_t k = 0; k < 3; ++k) {
            const auto& corner = corners[indices[i + k]];
            triangle.corners[k] = model.WorldToLocal(object.LocalToWorld(corner.position));
            triangle.center += triangle.corners[k] / 3;
            // The sum of the vertex normals just tells which side is outside, so its length
            // doesn't matter.
            outward += model.WorldToLocalDirection(object.LocalToWorldDirection(corner.normal));
        }
        if (IsSliver(triangle.corners)) continue;
        const auto& [a, b, c] = triangle.corners;
        // Edges of 0.001 give a cross product of about 0.000001; scaled, they are 100 long and
        // give 10000.
        constexpr float scale = 1e5f; // the cross product of a small triangle is too short for Normalized()
        triangle.normal = Base::Cross((b - a) * scale, (c - a) * scale).Normalized();
        // Makes the normal point outwards whatever the order of the corners. Contains() and
        // AreTrianglesNeighbours() depend on that.
        if (Base::Dot(triangle.normal, outward) < 0) triangle.normal = -triangle.normal;
        body.triangles.push_back(triangle);
    }
    return body;
}

// Rounding absorbs small errors of the stored colour: red 0.39 gives 1.95, and so group 2.
int GroupOf(Base::Color color) { return Base::Round(color.r * 5); }

SculptureConfigPiece ReadSculpture(const Engine::MeshRenderer& renderer, const Engine::SceneObject& model,
                                   float maxDepth) {
    const Engine::SceneObject& object = renderer.Object();
    SculptureConfigPiece sculpture;
    const Engine::Mesh& mesh = MeshOf(renderer);
    // The indices stay valid because the loop below adds one corner per vertex, in the same order.
    sculpture.triangles = mesh.Triangles();
    for (const auto& corner : mesh.Vertices()) {
        const Base::Color color = ColorOf(corner);
        // Must look at the raw colour: ColorOf() has turned white into black, whose blue of 0
        // would mean no polishing.
        const bool isUnpainted = corner.color.WithAlpha(1) == Base::Color::White; // is polished everywhere
        const Vector3 position = model.WorldToLocal(object.LocalToWorld(corner.position));
        const Vector3 normal = model.WorldToLocalDirection(object.LocalToWorldDirection(corner.normal)).Normalized();
        // Polishing moves a vertex inwards along its normal. With a maxDepth of 0.05, blue 0.5
        // lowers it by 0.025, and an unpainted vertex sinks the full 0.05.
        sculpture.corners.push_back({.rough = position,
                                     .roughNormal = normal,
                                     .deep = position - normal * (isUnpainted ? maxDepth : color.b * maxDepth),
                                     .deepNormal = normal,
                                     .light = corner.color.a,
                                     .group = GroupOf(color),
                                     .isCounted = color.g < 0.01f});
    }
    return sculpture;
}

bool AreTouching(const Body& a, const Body& b) {
    return std::ranges::any_of(a.triangles, [&](const TriangleData& triangle) {
        return std::ranges::any_of(b.triangles, [&](const TriangleData& otherTriangle) {
            return AreTrianglesNeighbours(triangle, otherTriangle);
        });
    });
}

/// Returns true if a piece touches the figure. A smooth figure has no flat faces, so a piece also counts if the figure
/// reaches into it.
bool HoldsSculpture(const Body& piece, const Body& sculpture) {
    return AreTouching(piece, sculpture) || std::ranges::any_of(sculpture.triangles, [&](const TriangleData& triangle) {
               return piece.Contains(triangle.corners[0]);
           });
}

// Adds up the triangles of a fan around the first corner; a unit square gives 0.5 + 0.5. This
// needs the corners in order around the face.
float AreaOf(const Face& face) {
    Vector3 sum;
    for (std::size_t i = 1; i + 1 < face.corners.size(); ++i)
        sum += Base::Cross(face.corners[i] - face.corners[0], face.corners[i + 1] - face.corners[0]) / 2;
    return sum.Length();
}

/// Joins triangles in one plane to one face, unless that wouldn't be convex.
void AddFaces(std::vector<TriangleData> triangles, int neighbour, std::vector<Face>& faces) {
    // Each round takes one triangle and all others in its plane, so the list shrinks until it is
    // empty.
    while (!triangles.empty()) {
        const TriangleData first = triangles.back();
        triangles.pop_back();
        const auto isCoplanar = [&first](const TriangleData& other) {
            constexpr float parallel = 0.9999f;
            return Base::Dot(first.normal, other.normal) > parallel &&
                   std::abs(Base::Dot(first.normal, other.corners[0] - first.corners[0])) < near;
        };
        // Moves the coplanar triangles to the end, where they can be copied and then erased in one
        // go.
        const auto coplanar = std::ranges::partition(triangles, std::not_fn(isCoplanar));
        std::vector<TriangleData> group(coplanar.begin(), coplanar.end());
        group.push_back(first);
        triangles.erase(coplanar.begin(), triangles.end());
        Face joined{{}, first.normal, neighbour};
        std::vector<Face> parts;
        float area = 0;
        for (const TriangleData& triangle : group) {
            joined.corners.insert(joined.corners.end(), triangle.corners.begin(), triangle.corners.end());
            parts.push_back({{triangle.corners.begin(), triangle.corners.end()}, first.normal, neighbour});
            area += AreaOf(parts.back());
        }
        joined.PutInOrder();
        constexpr float rounding = 1.001f;
        // Sorting the corners draws one outline around the group, which also spans gaps. Two unit
        // squares with a gap of 1 between them have area 2 but an outline of area 3, so their
        // triangles stay separate faces. Two halves of one square match, and are joined.
        if (AreaOf(joined) <= area * rounding)
            faces.push_back(std::move(joined));
        else
            std::ranges::move(parts, std::back_inserter(faces));
    }
}

} // namespace

bool AreTrianglesNeighbours(const TriangleData& a, const TriangleData& b) {
    constexpr float opposite = -0.9999f;
    // Surfaces that touch face to face have opposite normals.
    if (Base::Dot(a.normal, b.normal) > opposite) return false;
    if (std::abs(Base::Dot(a.normal, b.corners[0] - a.corners[0])) > near) return false;
    // The triangles overlap unless a line along one of their edges separates them.
    for (const TriangleData* triangle : {&a, &b})
        for (std::size_t i = 0; i < 3; ++i) {
            const Vector3 edge = triangle->corners[(i + 1) % 3] - triangle->corners[i];
            // Lies in the plane of the triangles, at a right angle to the edge. Both triangles are
            // projected onto it and compared as intervals.
            const Vector3 across = Base::Cross(triangle->normal, edge).Normalized();
            const auto extent = [across](const TriangleData& other) {
                return std::minmax({Base::Dot(across, other.corners[0]), Base::Dot(across, other.corners[1]),
                                    Base::Dot(across, other.corners[2])});
            };
            const auto [fromA, toA] = extent(a);
            const auto [fromB, toB] = extent(b);
            // An overlap below `near` counts as none, so triangles that share just an edge or a
            // corner aren't neighbours. For intervals 0 to 1 and 1 to 2 the first difference is 0.
            if (toA - fromB < near || toB - fromA < near) return false;
        }
    return true;
}

StoneConfig StoneConfigPreparer::PrepareMeshFilters(const Engine::SceneObject& model) const {
    std::vector<Body> bodies;
    for (const auto* renderer : model.GetAllBelow<Engine::MeshRenderer>())
        if (renderer->mesh) bodies.push_back(Read(*renderer, model));
    const auto isSculpture = [](const Body& body) { return body.name.starts_with('_'); };
    const auto found = std::ranges::find_if(bodies, isSculpture);
    if (found == bodies.end())
        throw std::invalid_argument("The template has no figure: the name of its body must begin with _");
    // After this, the index of a body is also the index of its piece, and bodies.back() is the
    // figure.
    std::rotate(found, found + 1, bodies.end()); // moves the figure behind the pieces
    const std::size_t count = bodies.size() - 1;
    Engine::Log::Message(Base::Format("Pieces: {0}", static_cast<int>(count)));

    std::vector<StoneConfigPiece> pieces(count);
    int outerCount = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const Body& body = bodies[i];
        StoneConfigPiece& piece = pieces[i];
        piece.group = GroupOf(body.color);
        // Red from 0 to 1 gives groups 0 to 5.
        if (piece.group < 0 || piece.group > 5) throw std::invalid_argument(body.name + " belongs to no stage");
        piece.isCounted = body.color.b < 0.01f;
        piece.touchesSculpture = HoldsSculpture(body, bodies.back());
        // Each pair is tested once and entered on both sides, which keeps the neighbour lists
        // mutual.
        for (std::size_t j = 0; j < i; ++j)
            if (AreTouching(body, bodies[j])) {
                piece.NeighbourIndices.push_back(static_cast<int>(j));
                pieces[j].NeighbourIndices.push_back(static_cast<int>(i));
            }
        const auto isInner = [&](const TriangleData& triangle) {
            // Looks along the normal from the centre of the triangle for another body, the figure
            // included. A face against the figure is therefore Inside too, although the figure is
            // in no neighbour list.
            return std::ranges::any_of(bodies, [&](const Body& other) {
                return &other != &body && std::ranges::any_of(other.triangles, [&](const TriangleData& otherTriangle) {
                    const auto distance =
                        IsRayIntersectTriangle({triangle.center, triangle.normal}, otherTriangle.corners);
                    // Faces that lie flush can overlap slightly through rounding, so a hit just
                    // behind the start still counts.
                    return distance && *distance > -near && *distance <= maxIntersectionDistance;
                });
            });
        };
        std::vector<TriangleData> triangles = body.triangles;
        const auto inside = std::ranges::partition(triangles, std::not_fn(isInner));
        // Inner and outer triangles are joined separately, because a face has one value of
        // `neighbour` for its whole area.
        AddFaces({inside.begin(), inside.end()}, StoneConfigPiece::Inside, piece.faces);
        triangles.erase(inside.begin(), triangles.end());
        // Adds 1 if the piece has at least one triangle on the outside.
        outerCount += !triangles.empty();
        AddFaces(std::move(triangles), StoneConfigPiece::Outside, piece.faces);
    }
    Engine::Log::Message(Base::Format("Outer: {0}, Inner: {1}", outerCount, static_cast<int>(count) - outerCount));
    // The constructor works out the position of each piece and the height, so the faces must be
    // complete by now.
    StoneConfig stone(std::move(pieces));
    const auto* settings = model.Get<StoneModel>();
    const float maxDepth = settings ? settings->abstractMeshMaxDeepValue : StoneModel::UsualDepth;
    stone.abstractSculpture = ReadSculpture(*bodies.back().renderer, model, maxDepth);
    return stone;
}

void StoneConfigPreparer::PrepareMeshFilters(const std::string& destructModelObject,
                                             const std::string& destinationStoneConfig) const {
    const auto start = std::chrono::steady_clock::now();
    const auto model = Engine::App().content.Load<Engine::SceneObject>(destructModelObject);
    if (!model) throw std::invalid_argument("There is no template " + destructModelObject);
    Engine::SceneObject& modelCopy = Engine::Copy(*model); // meshes are only built for living objects
    StoneConfig stone = PrepareMeshFilters(modelCopy);
    // The stone holds copies of all values and no pointer into the model, so the copy can go
    // before the result is written.
    modelCopy.Destroy();
    // The fields alone don't tell what they describe, so the type name is put in front of them.
    Engine::Json config = Engine::Json::Object({{"$type", "StoneConfig"}});
    config.Merge(Engine::ToJson(stone));
    if (Engine::Files::Write(destinationStoneConfig, config.ToText()) != Engine::FileResult::Done)
        throw std::runtime_error(destinationStoneConfig + " cannot be written");
    const std::chrono::duration<double> duration = std::chrono::steady_clock::now() - start;
    Engine::Log::Message(Base::Format("StoneConfig calculated in {0} sec", duration.count()));
}

} // namespace QuonMinigames::DigIt
