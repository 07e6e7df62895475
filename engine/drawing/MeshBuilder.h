#pragma once

#include "engine/drawing/Mesh.h"

#include <cmath>
#include <span>

namespace Engine {

/// A point of the circle around the y axis that has radius 1.
inline Base::Vector3 Around(float turns) { return {std::cos(2 * Base::Pi * turns), 0, std::sin(2 * Base::Pi * turns)}; }

/// Puts a body together from nets of corners. What is built again in the same way keeps its triangles, and only its
/// corners move.
class MeshBuilder {
public:
    using Corner = Mesh::Corner;

    enum class Old { Replaced, Kept };
    explicit MeshBuilder(Mesh& mesh, Old old = Old::Replaced);
    MeshBuilder(const MeshBuilder&) = delete;
    /// What the mesh held before and was not built again is gone.
    ~MeshBuilder();

    /// Joins `corner(column, row)` with its neighbours.
    template <class Make>
    void AddNet(int columns, int rows, Make&& corner) {
        MakeRoomFor(std::size_t(columns * rows));
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) Add(corner(column, row));
        Join(columns, rows);
    }
    /// Lets the last net face where its neighbouring corners say. In a closed one the last column lies on the first.
    void LightNet(int columns, int rows, bool isClosed);

    /// Turned on a lathe: the outline from below to above, as radius and height. A point that is given twice is an
    /// edge. The picture goes around once, and up once. `arc` is the part of the way around, in turns.
    void AddTurned(std::span<const Base::Vector2> outline, Base::Color color = {}, int sides = 32,
                   Base::Vector2 arc = {0, 1});

    struct Joint {
        Base::Vector3 place;
        float radius;
        Base::Color color;
    };
    enum class Ends { Open, Round };
    /// Along a line, thicker here and thinner there. The picture goes around once, and on along the line so that it
    /// keeps its proportions. Round ends are made of so many rings.
    void AddTube(std::span<const Joint> line, int sides, Ends ends = Ends::Open, int endRings = 2);

    /// Where it is cut through, a tube reaches so far to one side and upwards.
    struct Ring {
        Base::Vector3 middle, side, up;
        Base::Color color;
    };
    void AddTube(std::span<const Ring> rings, int sides);

    /// Around the middle, with edges as round as that. The picture lies on each side as large as it is, its x along the
    /// longer edge.
    void AddBox(Base::Vector3 size, float round, Base::Color color = {});

private:
    void MakeRoomFor(std::size_t more);
    void Add(const Corner& corner);
    void Join(int columns, int rows);

    Mesh& mesh;
    std::vector<Corner>& corners;
    std::size_t cornerCount = 0, triangleCount = 0;
};

} // namespace Engine
