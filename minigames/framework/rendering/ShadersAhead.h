#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace QuonMinigames {

/// Compiles shaders while a cover still hides the craft. Otherwise, the craft would stand still for a moment when it
/// first needs one of them.
class ShadersAhead final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, shaders, shadowed); }

protected:
    void Started() override;

private:
    Engine::Routine Compile() const;

    std::vector<std::string> shaders;
    /// Shaders of meshes on which other meshes throw shadows.
    std::vector<std::string> shadowed;
};

} // namespace QuonMinigames
