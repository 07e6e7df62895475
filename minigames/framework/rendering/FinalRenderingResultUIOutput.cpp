/*
 * Shows pictures of finished objects as copies of one template image, and can play a preview of
 * several views as a routine. Both ways of showing first clear the old copies, then add new ones,
 * and switch the whole object on last. Pictures carry their place in pixels of a common frame,
 * which is scaled here to the height of the template.
 */
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/RectTransform.h"

namespace QuonMinigames {

using Base::Vector2;

void FinalRenderingResultUIOutput::Clear() {
    Object().SetActive(false);
    // An entry can be empty if its image was destroyed elsewhere, hence the test.
    for (auto& image : imageInstances)
        if (image) image->Object().DestroyNow();
    imageInstances.clear();
    imageOriginal->Object().SetActive(false);
}

Engine::TextureImage& FinalRenderingResultUIOutput::AddImage(std::shared_ptr<Engine::Texture> texture) {
    Engine::TextureImage& image = Engine::Copy(*imageOriginal, imageOriginal->Object().Parent());
    image.Object().SetActive(true);
    image.SetTexture(std::move(texture));
    imageInstances.emplace_back(&image);
    return image;
}

void FinalRenderingResultUIOutput::Show(const std::vector<FinalRenderedResult>& renderedResults) {
    Clear();
    // All shadows are added before the first subject, so that with several results no shadow lies
    // over the subject of another.
    for (const auto part : {&FinalRenderedResult::Shadow, &FinalRenderedResult::Subject})
        for (const FinalRenderedResult& result : renderedResults) {
            const auto& sprite = result.*part;
            if (!sprite) continue;
            Engine::RectTransform& rect = AddImage(sprite->Image).Rectangle();
            // Only the height sets the scale, so proportions stay. With a template 512 high and a
            // frame of 1024 x 1024, pixelSize is 0.5: a sprite at x = 600 moves (600 + 0.5 - 512)
            // * 0.5 = 44.25 to the right, and a width of 200 becomes 100.
            const float pixelSize = rect.Height() / sprite->ParentRectSize.y;
            rect.SetAnchoredPosition(rect.AnchoredPosition() +
                                     (sprite->Position + Vector2(0.5f, 0.5f) - sprite->ParentRectSize / 2) * pixelSize);
            rect.SetSize(sprite->Size * pixelSize);
        }
    Object().SetActive(true);
}

void FinalRenderingResultUIOutput::Show(std::shared_ptr<Engine::Texture> texture) {
    Clear();
    AddImage(std::move(texture));
    Object().SetActive(true);
}

void FinalRenderingResultUIOutput::Preview(std::vector<std::vector<FinalRenderedResult>> views,
                                           std::function<void()> onFinished) {
    constexpr float seconds = 3;
    const auto logMissing = [](const char* missing) {
        Engine::Log::Message(std::string("Minigame renderer: NO ") + missing);
    };
    // These checks must come before the routine starts, because `views` is moved into it.
    if (views.empty()) logMissing("RESULT");
    for (const auto& view : views) {
        if (view.empty()) logMissing("RESULT");
        for (const FinalRenderedResult& result : view) {
            if (!result.Shadow) logMissing("SHADOW");
            if (!result.Subject) logMissing("SUBJECT");
        }
    }
    Engine::App().scenes.routines.Start(
        [views = std::move(views), onFinished = std::move(onFinished)]() -> Engine::Routine {
            const auto original = Engine::App().content.Load<FinalRenderingResultUIOutput>("minigames/ResultPreview");
            const Engine::Ref output(original ? &Engine::Copy(*original) : nullptr);
            for (const auto& view : views) {
                // The copy may be destroyed during a wait, or the template may not have loaded.
                // Either ends the loop early, but `onFinished` is still called.
                if (!output) break;
                output->Show(view);
                co_await Engine::Seconds(seconds);
            }
            if (output) output->Object().Destroy();
            if (onFinished) onFinished();
        });
}

} // namespace QuonMinigames
