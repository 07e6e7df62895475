#pragma once

#include "minigames/bouquet/FlowerFlyManager.h"
#include "minigames/bouquet/McapTransitionManager.h"
#include "minigames/framework/GuidedController.h"
#include "sdk/sound/RandomSoundList.h"

namespace QuonMinigames::Florist {

/// Leads from the first flower to a bouquet in its vase.
class MinigameController final : public GuidedController {
public:
    Engine::Ref<BouquetAsset> Bouquet;
    /// Where flowers come from.
    Engine::Ref<Engine::SceneObject> startFlowerPosition;
    /// Of the vase, on the table.
    Engine::Ref<Engine::SpriteRenderer> shadow;
    Engine::Ref<Florist::McapTransitionManager> McapTransitionManager;
    std::unique_ptr<FlowerFlyManager> Flights;

    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    /// -1: none.
    int VaseIndex() const { return vaseIndex; }
    /// The bouquet rises and the vase goes, while its flowers spread as it suits the next one; -1: there is none.
    /// Seconds.
    float HideVase(int next = -1);
    /// The bouquet stands on the table at once.
    void RemoveVase();
    /// The vase comes, and the bouquet into it; seconds.
    float ShowVase(int index);
    /// The bouquet stands on the table again; seconds.
    float PutDown();

    /// A flower of this group comes.
    void PlayFlower(int group);
    /// The table runs faster for a moment.
    void Spin(const FloristRotorConfig& config);
    /// The light of the finale throws other shadows.
    void SetFinalLight(bool value);

    /// For developers: fills the bouquet, takes the first vase and goes on behind that.
    void TeleportToTimeLapse();

    Finale::Show FinalShow() const override;
    std::shared_ptr<IMinigameRestorableData> Made() const override;
    void OnEntered() override;
    void OnMinigameReady() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override;

protected:
    bool IsPassed(const std::string& state) const override;
    void OnStepEntered(const std::string& from) override;
    bool GoesOnByItself(const std::string& state) const override { return state == "Timelapse"; }
    bool TellsOfLeaving() const override { return true; }
    TableState* MakeState(const std::string& state, Engine::SceneObject& place) override;
    void Update() override;

private:
    void ShowShadow();
    float MoveBouquet(float height, float seconds, Engine::Ease ease = Engine::Ease::InOutSine);

    std::vector<Modules::Sound::RandomSoundList> flowerSounds; // by group
    Engine::Ref<Engine::SceneObject> vase;
    int vaseIndex = -1;
    bool isFinalLight = false, hasFlowers = false;
    bool isChangingVase = false; // one has gone for the other
    float spinsFor = 0;
    const Rotor::Config* spinning = nullptr;
};

using FloristGameplayState = StateOf<MinigameController>;

} // namespace QuonMinigames::Florist
