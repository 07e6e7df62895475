/*
 * Writes shapes into a mesh as nets: grids of corners, row by row, whose neighbours are joined by
 * triangles. New data overwrites the old in place, and the destructor cuts off what is left over,
 * so the mesh is complete only when the builder is gone. Boxes, tubes and revolved outlines each
 * supply a function that returns the corner at a column and row.
 */
#include "engine/drawing/MeshBuilder.h"

#include <algorithm>
#include <array>

namespace Engine {

using Base::Vector2;
using Base::Vector3;

MeshBuilder::MeshBuilder(Mesh& mesh, Old old) : mesh(mesh), corners(mesh.ChangeVertices()) {
    if (old == Old::Replaced) return;
    cornerCount = corners.size();
    triangleCount = mesh.Triangles().size();
}

MeshBuilder::~MeshBuilder() {
    corners.resize(cornerCount);
    // ChangeTriangles() marks the triangles as changed, so it is called only if there is something
    // to cut off.
    if (mesh.Triangles().size() > triangleCount) mesh.ChangeTriangles().resize(triangleCount);
}

void MeshBuilder::MakeRoomFor(std::size_t more) {
    // At least doubling keeps many small additions from copying all corners each time: with 90 of
    // 100 places used, 20 more reserve 200, not 110.
    if (cornerCount + more > corners.capacity()) corners.reserve(std::max(cornerCount + more, 2 * corners.capacity()));
}

void MeshBuilder::Add(const Vertex& corner) {
    if (cornerCount == corners.size()) corners.emplace_back();
    corners[cornerCount++] = corner;
}

void MeshBuilder::Join(int columns, int rows) {
    // The net must be the last thing that was added, complete and row by row.
    const std::size_t first = cornerCount - std::size_t(columns * rows);
    // An index that is already right is not written, so a mesh rebuilt with the same net does not
    // count its triangles as changed.
    const auto add = [this](std::uint32_t corner) {
        const auto& triangles = mesh.Triangles();
        if (triangleCount == triangles.size())
            mesh.ChangeTriangles().push_back(corner);
        else if (triangles[triangleCount] != corner)
            mesh.ChangeTriangles()[triangleCount] = corner;
        ++triangleCount;
    };
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            // With 3 columns and first = 0, the first cell has a = 0 and b = 3, which gives the
            // triangles 0, 3, 1 and 1, 3, 4.
            const auto a = static_cast<std::uint32_t>(first) + static_cast<std::uint32_t>(row * columns + column);
            const std::uint32_t b = a + static_cast<std::uint32_t>(columns);
            for (const std::uint32_t corner : {a, b, a + 1, a + 1, b, b + 1}) add(corner);
        }
}

void MeshBuilder::ComputeNormals(int columns, int rows, bool isClosed) {
    const std::size_t first = cornerCount - std::size_t(columns * rows);
    const auto at = [&](int column, int row) { return corners[first + std::size_t(row * columns + column)].position; };
    const auto across = [&](int column, int row) {
        // In a closed net the first and last column lie on each other. With 5 columns both take 3
        // and 1 as neighbours, get the same normal, and show no seam.
        const int left = column > 0 ? column - 1 : isClosed ? columns - 2 : 0;
        const int right = column + 1 < columns ? column + 1 : isClosed ? 1 : column;
        return at(right, row) - at(left, row);
    };
    for (int row = 0; row < rows; ++row) {
        const int below = std::max(row - 1, 0), above = std::min(row + 1, rows - 1);
        // If all columns meet in one point, the next row says in which direction they go.
        const int wide = across(0, row).Length() > 0.00001f ? row : row == below ? above : below;
        for (int column = 0; column < columns; ++column)
            corners[first + std::size_t(row * columns + column)].normal =
                Base::Cross(at(column, above) - at(column, below), across(column, wide)).Normalized();
    }
}

void MeshBuilder::AddRevolved(std::span<const Vector2> outline, Base::Color color, int sides, Vector2 arc) {
    std::vector<float> along{0};
    for (std::size_t i = 1; i < outline.size(); ++i)
        along.push_back(along.back() + (outline[i] - outline[i - 1]).Length());
    const float length = std::max(along.back(), 0.00001f);
    // The outline gives the distance from the axis as x and the height as y. The normal is the
    // tangent turned by 90 degrees: an outline that runs upwards has normals pointing outwards.
    AddNet(sides + 1, static_cast<int>(outline.size()), [&](int column, int row) -> Vertex {
        const auto i = static_cast<std::size_t>(row);
        const Vector2 point = outline[i];
        const Vector2 tangent =
            (outline[std::min(i + 1, outline.size() - 1)] - outline[i > 0 ? i - 1 : 0]).Normalized();
        const float turn = float(column) / float(sides);
        const Vector3 outwards = Around(Base::Mix(arc.x, arc.y, turn));
        return {outwards * point.x + Vector3::Up * point.y,
                outwards * tangent.y - Vector3::Up * tangent.x,
                {turn, along[i] / length},
                color};
    });
}

void MeshBuilder::AddTube(std::span<const Joint> line, int sides, Ends ends, int endRings) {
    if (line.size() < 2) return;
    const int last = static_cast<int>(line.size()) - 1, capRings = ends == Ends::Round ? endRings : 0;
    const auto at = [&](int i) -> const Joint& { return line[std::size_t(std::clamp(i, 0, last))]; };
    struct Frame {
        Vector3 ahead, side, up;
        float slope, length;
    };
    std::vector<Frame> frames;
    Vector3 side = Vector3::Forward;
    float length = 0;
    for (int i = 0; i <= last; ++i) {
        const Vector3 along = at(i + 1).place - at(i - 1).place, ahead = along.Normalized();
        // Each ring is turned like the one before, so that the tube is not twisted.
        side = (side - ahead * Base::Dot(side, ahead)).Normalized();
        // Nothing is left of the side if the tube now runs along it, as at the first joint of a
        // tube that runs forward. An axis that is not nearly parallel then serves to begin anew.
        if (side == Vector3::Zero)
            side = Base::Cross(ahead, std::abs(ahead.x) < 0.9f ? Vector3::Right : Vector3::Up).Normalized();
        // Length is counted in circumferences of the tube, so that a texture keeps its
        // proportions: at radius 0.5, a piece 3.14 long adds 1.
        length += (at(i).place - at(i - 1).place).Length() / (2 * Base::Pi * std::max(at(i).radius, 0.001f));
        frames.push_back({ahead, side, Base::Cross(ahead, side),
                          (at(i + 1).radius - at(i - 1).radius) / std::max(along.Length(), 0.0001f), length});
    }
    AddNet(sides + 1, last + 1 + 2 * capRings, [&](int column, int row) -> Vertex {
        // Rows before the first and after the last joint form the caps. With 4 joints and 2 cap
        // rings, row 0 has i = 0 and capRing = -2, rows 2 to 5 are the joints, and row 7 has i = 3
        // and capRing = 2.
        const int i = std::clamp(row - capRings, 0, last), capRing = row - capRings - i;
        const Joint& joint = at(i);
        const Frame& frame = frames[std::size_t(i)];
        const float turn = float(column) / float(sides);
        const Vector3 around = Around(turn), out = frame.side * around.x + frame.up * around.z;
        // The caps are half spheres: the pitch grows to 90 degrees at the tip, where the ring
        // shrinks to a point.
        const float pitch = capRing ? Base::Pi / 2 * float(capRing) / float(capRings) : 0;
        const Vector3 outwards = out * std::cos(pitch) + frame.ahead * std::sin(pitch);
        const Vector3 normal = capRing ? outwards : (out - frame.ahead * frame.slope).Normalized();
        return {joint.place + outwards * joint.radius, normal, {turn, frame.length}, joint.color};
    });
}

void MeshBuilder::AddTube(std::span<const Ring> rings, int sides) {
    AddNet(sides + 1, static_cast<int>(rings.size()), [&](int column, int row) -> Vertex {
        const Ring& ring = rings[std::size_t(row)];
        const Vector3 around = Around(float(column) / float(sides)),
                      outwards = ring.side * around.x + ring.up * around.z;
        return {ring.middle + outwards, outwards.Normalized(), {}, ring.color};
    });
}

void MeshBuilder::AddBox(Vector3 size, float edgeRadius, Base::Color color) {
    constexpr int steps = 3;
    // More than half the shortest edge would turn the box inside out.
    const float radius = std::min({edgeRadius, size.x / 2, size.y / 2, size.z / 2});
    const std::array<float, 3> inner = {size.x / 2 - radius, size.y / 2 - radius, size.z / 2 - radius};
    // Sides 0 and 1 face along x, 2 and 3 along y, 4 and 5 along z; the odd ones face the positive
    // way.
    for (int side = 0; side < 6; ++side) {
        // The axis of this side, and the two axes that lie in it.
        const auto out = std::size_t(side / 2), a = (out + 1) % 3, b = (out + 2) % 3;
        // The second texture coordinate follows the longer of the two axes.
        const bool isTurned = inner[a] > inner[b];
        AddNet(2 * steps + 2, 2 * steps + 2, [&](int column, int row) -> Vertex {
            // The corners are parts of a sphere; between them the side is flat.
            const auto lean = [&](int index) {
                // Indices 0 to 7 become -3, -2, -1, 0, 0, 1, 2, 3. The two zeros bound the flat
                // middle, and the tangent spaces the rest by equal angles of 15 degrees, up to 45.
                const int step = index <= steps ? index - steps : index - steps - 1;
                return std::tan(Base::Pi / 4 * float(step) / steps);
            };
            std::array<float, 3> direction{}, center{};
            direction[out] = side % 2 ? 1.0f : -1.0f;
            direction[a] = lean(column);
            direction[b] = lean(row);
            const Vector3 normal = Vector3(direction[0], direction[1], direction[2]).Normalized();
            center[out] = direction[out] * inner[out];
            center[a] = (column <= steps ? -1.0f : 1.0f) * inner[a];
            center[b] = (row <= steps ? -1.0f : 1.0f) * inner[b];
            const Vector3 position = Vector3(center[0], center[1], center[2]) + normal * radius;
            const std::array<float, 3> coordinates = {position.x, position.y, position.z};
            return {position, normal,
                    isTurned ? Vector2(coordinates[b], coordinates[a]) : Vector2(coordinates[a], coordinates[b]),
                    color};
        });
    }
}

} // namespace Engine
