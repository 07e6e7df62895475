#include "features/reviewapp/ReviewApp.h"

#include "base/Text.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"

namespace Dodi {

/// Lets the store ask for a review. The store doesn't tell whether the player has written one.
void ReviewAppController::Show(GameState, Engine::Completion<Shown> done) {
    const std::int64_t now = (game.now() - Base::DateTime(1601, 1, 1)).Ticks();
    const auto& review = Engine::App().device.review;
    if (!review || now - save.LastTime < ReviewAppControllerConfig::ShowPeriod.Ticks()) return done(Shown::Nothing);
    review(lifetime.Guard([this, now, done = std::move(done)](const char* step, int error) {
        if (error != 0) {
            Engine::Log::Error(Base::Format("Android review {0} operation error {1}", step, error));
            return done(Shown::Nothing);
        }
        save.LastTime = now;
        MarkForSaving();
        done(Shown::Something);
    }));
}

} // namespace Dodi
