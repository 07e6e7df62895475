#pragma once

#include "engine/drawing/Mesh.h"

#include <cmath>
#include <span>

namespace Engine {

/// Returns a point of the circle with radius 1 around the y axis.
inline Base::Vector3 Around(float turns) { return {std::cos(2 * Base::Pi * turns), 0, std::sin(2 * Base::Pi * turns)}; }

/// Builds a mesh from nets: grids of corners, in columns and rows. If the same nets are built again, for example in
/// each frame, the triangles are kept and only the corners change.
class MeshBuilder {
public:
    using Vertex = Mesh::Vertex;

    /// What happens to the mesh's previous content.
    enum class Old { Replaced, Kept };
    explicit MeshBuilder(Mesh& mesh, Old old = Old::Replaced);
    MeshBuilder(const MeshBuilder&) = delete;
    /// Removes what is left of the replaced content.
    ~MeshBuilder();

    /// Adds a net of the corners that `corner(column, row)` returns, each joined with its neighbours.
    template <class Make>
    void AddNet(int columns, int rows, Make&& corner) {
        MakeRoomFor(std::size_t(columns * rows));
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) Add(corner(column, row));
        Join(columns, rows);
    }
    /// Sets the normals of the net that was added last. In a closed net the last column is at the place of the first.
    void ComputeNormals(int columns, int rows, bool isClosed);

    /// Adds a body as if made on a lathe. The outline goes from bottom to top, as radius and height; a point that is
    /// given twice makes a sharp edge. The texture goes around once, and up once. `arc` limits the body to a part of
    /// the way around, in turns.
    void AddRevolved(std::span<const Base::Vector2> outline, Base::Color color = {}, int sides = 32,
                     Base::Vector2 arc = {0, 1});

    struct Joint {
        Base::Vector3 place;
        float radius;
        Base::Color color;
    };
    enum class Ends { Open, Round };
    /// Adds a tube along a line, with a radius that may change. The texture goes around once, and keeps its proportions
    /// along the line. Round ends consist of `endRings` rings each.
    void AddTube(std::span<const Joint> line, int sides, Ends ends = Ends::Open, int endRings = 2);

    /// Cross-section of a tube: how far it reaches from the middle, to the side and upwards.
    struct Ring {
        Base::Vector3 middle, side, up;
        Base::Color color;
    };
    void AddTube(std::span<const Ring> rings, int sides);

    /// Adds a box around the origin. On each side, texture coordinates are
    /// positions in units, with y along the longer edge.
    void AddBox(Base::Vector3 size, float edgeRadius, Base::Color color = {});

private:
    void MakeRoomFor(std::size_t more);
    void Add(const Vertex& corner);
    void Join(int columns, int rows);

    Mesh& mesh;
    std::vector<Vertex>& corners;
    std::size_t cornerCount = 0, triangleCount = 0;
};

} // namespace Engine
