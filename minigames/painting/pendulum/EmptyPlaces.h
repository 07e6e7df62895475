#pragma once

#include "minigames/painting/Canvas.h"
#include "minigames/painting/pendulum/Brush.h"

#include <vector>

namespace QuonMinigames::Pendulum {

/// Rings on the canvases: there is still room for paint. Each goes when a ball bursts in it.
class EmptyPlaces final : public Engine::Component {
public:
    /// So many, all over the canvases, in the colours of these paints.
    void Show(const std::vector<Engine::Ref<PaintingMinigames::Canvas>>& canvases, int count,
              const std::vector<BlotBrush>& brushes);
    void Hide();
    void Fill(Base::Vector3 place);
    /// Which paint is meant for that place; none: there is no ring.
    std::optional<int> BrushAt(Base::Vector3 place) const;
    /// Where the first of them lies; none: all are filled.
    std::optional<Base::Vector3> Next() const;

protected:
    void Update() override;

private:
    struct Ring {
        Engine::Ref<Engine::SceneObject> object;
        int brush;
        bool Holds(Base::Vector3 place) const;
    };
    std::vector<Ring> rings;
    float time = 0;
};

} // namespace QuonMinigames::Pendulum
