#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>

namespace Engine {
class Sprite;
}

namespace Dodi {

/// The passes of some seasons look different: a picture in the folder of the season is there in place of the usual one.
class BattlePassSkinChangerManager {
public:
    static BattlePassSkinChangerManager& Instance();

    Base::Signal<> Changed;

    /// The end of its name is that of the folder: "battlepass.name.halloween".
    void ApplySkin(const std::string& skinId);
    /// Null when no pass has it now.
    std::shared_ptr<Engine::Sprite> Picture(const std::string& name) const;

private:
    std::string season;
};

/// An image that changes with the season. It is not there while there is no picture for it.
class BattlePassSpriteSkinChanger final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { f("picture", picture); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    void Apply() const;

    std::string picture;
    Base::Connection changes;
};

} // namespace Dodi
