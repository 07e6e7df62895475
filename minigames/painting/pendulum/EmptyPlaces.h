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
    /// Where the first of them lies; none: all are filled.
    std::optional<Base::Vector3> Next() const;

protected:
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> rings;
    float time = 0;
};

} // namespace QuonMinigames::Pendulum
