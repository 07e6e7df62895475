/*
 * Loads the start picture and works out its size on the screen, describes platform start pictures
 * as text, and fits a box collider to a rectangle. LoadSplash() stores the size that SplashSize()
 * returns, so it has to run first. Box2dColliderScaler looks up its unset references once, on
 * creation, and then copies the rectangle in each LateUpdate().
 */
#include "spare/sdk/utilities/Splash.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/PictureFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"
#include "spare/sdk/utilities/PathUtils.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::General::Utilities {

std::shared_ptr<Engine::Texture> SplashHelper::LoadSplash() {
    const auto texture = Engine::LoadPicture(HelperClasses::PathUtils::GetStreamingAssetsPng("splash"));
    if (!texture) return nullptr;
    (*texture)->repeats = false;
    size = SplashHelperUtility::CalculateSplashSize((*texture)->Size(), splashType);
    return *texture;
}

Base::Vector2 SplashHelperUtility::CalculateSplashSize(Base::Vector2 textureSize, int splashType) {
    const Base::Vector2 screen = Engine::App().screen.Size();
    // Dividing by the larger ratio makes both sides fit, by the smaller one makes both cover. A
    // 2000x1000 picture on a 1000x1000 screen has the ratios 2 and 1: type 1 gives 1000x500, type
    // 2 gives 2000x1000.
    const auto [smaller, larger] = std::minmax({textureSize.x / screen.x, textureSize.y / screen.y});
    switch (splashType) {
    // The minimum of 1 keeps small pictures from being enlarged.
    case 0: return textureSize / std::max(larger, 1.0f);
    case 1: return textureSize / larger;
    case 2: return textureSize / smaller;
    default: throw std::logic_error(Base::Format("Splash type with value {0} not implemented!", splashType));
    }
}

std::string PlatformSplash::ToString() const {
    std::string text = Base::Trim(Description).empty() ? "" : Description + " ";
    const bool hasSize = HasFixedSize(), hasOrientation = Orientation != PlatformSplashOrientation::Universal;
    if (hasSize) text += Base::Format("({0}x{1}", Width, Height);
    // Whichever part comes first opens the bracket.
    if (hasOrientation) text += (hasSize ? ", " : "(") + Base::NameOf(Orientation);
    return hasSize || hasOrientation ? text + ")" : text;
}

void Box2dColliderScaler::Created() {
    if (!rootTransform) rootTransform = Object().Rectangle();
    if (!rootCollider) rootCollider = Object().Get<Engine::BoxCollider2D>();
    Resize();
}

void Box2dColliderScaler::Resize() {
    if (!rootTransform || !rootCollider) return;
    const Base::Rect area = rootTransform->OwnRect();
    rootCollider->size = {area.width, area.height};
    // The offset is the centre of the rectangle: x = -50 with width 100 gives 0.
    rootCollider->offset = {area.x + area.width / 2, area.y + area.height / 2};
}

} // namespace Modules::General::Utilities
