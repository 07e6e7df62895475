#pragma once

#include <memory>

namespace Engine {
class Sprite;
}

namespace Puzzle {
struct FeatureControlId;
}

namespace Puzzle::Match3 {

/// Has the pictures of the tools of the level editor.
class IFeatureControlIconFactory {
public:
    virtual ~IFeatureControlIconFactory() = default;

    /// Null for a tool without a picture.
    virtual std::shared_ptr<Engine::Sprite> GetSprite(const FeatureControlId& featureControlId) = 0;
};

} // namespace Puzzle::Match3
