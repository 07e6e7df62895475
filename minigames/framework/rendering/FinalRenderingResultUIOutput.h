#pragma once

#include "base/Function.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace QuonMinigames {

/// Shows pictures of finished objects in the user interface, with their shadows below them as in the rooms.
class FinalRenderingResultUIOutput final : public Engine::Component {
public:
    void Show(const std::vector<FinalRenderedResult>& renderedResults);
    /// Shows a texture as it is.
    void Show(std::shared_ptr<Engine::Texture> texture);
    void Hide() { Object().SetActive(false); }

    /// For developers: shows each view of an object for some seconds above everything else, then calls `onFinished`.
    static void Preview(std::vector<std::vector<FinalRenderedResult>> views, std::function<void()> onFinished = {});

    void Describe(Base::Fields& f) override { FIELDS(f, imageOriginal); }

private:
    Engine::TextureImage& AddImage(std::shared_ptr<Engine::Texture> texture);
    void Clear();

    /// Template for the images, as large as the whole frame of the pictures. It is not shown itself.
    Engine::Ref<Engine::TextureImage> imageOriginal;
    std::vector<Engine::Ref<Engine::TextureImage>> imageInstances;
};

} // namespace QuonMinigames
