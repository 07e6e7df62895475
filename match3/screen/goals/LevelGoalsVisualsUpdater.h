#pragma once

#include "engine/ui/LayoutGroup.h"

#include <vector>

namespace Puzzle::Match3 {

/// Lays out the goals in a window, depending on their number and on whether something above them needs space.
class LevelGoalsVisualsUpdater final : public Engine::Component {
public:
    void UpdateVisuals(bool isOffsetNeeded) const;
    void Describe(Base::Fields& f) override { FIELDS(f, objectsObjectsVisualSettings, defaultObjectsVisualSettings); }

private:
    struct ObjectsVisualSettings {
        int Count = 0;
        Engine::Padding DefaultPadding, OffsetPadding;
        float DefaultSpacing = 24, OffsetSpacing = 24, Scale = 1;
        void Describe(Base::Fields& f) {
            FIELDS(f, Count, DefaultPadding, OffsetPadding, DefaultSpacing, OffsetSpacing, Scale);
        }
    };
    std::vector<ObjectsVisualSettings> objectsObjectsVisualSettings;
    ObjectsVisualSettings defaultObjectsVisualSettings; // for all other numbers
};

} // namespace Puzzle::Match3
