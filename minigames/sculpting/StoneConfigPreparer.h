#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/sculpting/StoneConfig.h"

namespace QuonMinigames::DigIt {

struct TriangleData {
    std::array<Base::Vector3, 3> corners;
    Base::Vector3 normal, center;
};

/// Whether they lie face to face.
bool AreTrianglesNeighbours(const TriangleData& a, const TriangleData& b);

/// Stands on the root of a model that is not like the others.
class StoneModel final : public Engine::Component {
public:
    static constexpr float UsualDepth = 0.05f;
    /// Polishing takes the figure down by so much where it is all blue.
    float abstractMeshMaxDeepValue = UsualDepth;
    void Describe(Base::Fields& f) override { FIELDS(f, abstractMeshMaxDeepValue); }
};

/// Makes a stone of a model. That has a body for each piece, without dents, and one for the figure between them, whose
/// name begins with "_". Red tells which stage a piece belongs to, in steps of 0.2; with blue in it, it goes with the
/// others and is not counted. The same red tells who polishes a corner of the figure, which is not counted with green
/// in it; blue tells how deep.
struct StoneConfigPreparer {
    /// A face that looks at another body within this distance lies inside the stone.
    float maxIntersectionDistance = 1;

    /// Throws when the model is none.
    StoneConfig PrepareMeshFilters(const Engine::SceneObject& model) const;
    /// The same with a template, into the file of a config.
    void PrepareMeshFilters(const std::string& destructModelObject, const std::string& destinationStoneConfig) const;
};

} // namespace QuonMinigames::DigIt
