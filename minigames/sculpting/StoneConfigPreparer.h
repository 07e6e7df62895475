#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/sculpting/StoneConfig.h"

namespace QuonMinigames::DigIt {

struct TriangleData {
    std::array<Base::Vector3, 3> corners;
    Base::Vector3 normal, center;
};

/// Returns true if two triangles touch face to face.
bool AreTrianglesNeighbours(const TriangleData& a, const TriangleData& b);

/// Optional settings on the root of a model for StoneConfigPreparer.
class StoneModel final : public Engine::Component {
public:
    static constexpr float UsualDepth = 0.05f;
    /// Depth by which polishing lowers the figure where its colour is fully blue.
    float abstractMeshMaxDeepValue = UsualDepth;
    void Describe(Base::Fields& f) override { FIELDS(f, abstractMeshMaxDeepValue); }
};

/// Converts a model into a StoneConfig. The model has a convex body for each piece, and one for the figure, whose name
/// begins with "_". Vertex colours of pieces: red = stage, in steps of 0.2; pieces with blue don't count for the
/// progress. Vertex colours of the figure: red = stage that polishes the vertex, blue = depth of the polishing;
/// vertices with green don't count for the progress.
struct StoneConfigPreparer {
    /// A face is inside the stone if there is another body within this distance in front of it.
    float maxIntersectionDistance = 1;

    /// Throws if the model has no figure, or a piece belongs to no stage.
    StoneConfig PrepareMeshFilters(const Engine::SceneObject& model) const;
    /// Converts a template, and writes the result to the file of a config.
    void PrepareMeshFilters(const std::string& destructModelObject, const std::string& destinationStoneConfig) const;
};

} // namespace QuonMinigames::DigIt
