#pragma once

#include "minigames/bouquet/FlowerFlyManager.h"
#include "minigames/bouquet/McapTransitionManager.h"
#include "minigames/framework/GuidedController.h"
#include "sdk/sound/RandomSoundList.h"

namespace QuonMinigames::Florist {

/// Runs the craft of binding a bouquet, from the first flower to the finished bouquet in a vase.
class MinigameController final : public GuidedController {
public:
    Engine::Ref<BouquetAsset> Bouquet;
    /// Place from which new flowers fly into the bouquet.
    Engine::Ref<Engine::SceneObject> startFlowerPosition;
    /// Shadow of the vase, or of the bouquet, on the table.
    Engine::Ref<Engine::SpriteRenderer> shadow;
    Engine::Ref<Florist::McapTransitionManager> McapTransitionManager;
    std::unique_ptr<FlowerFlyManager> Flights;

    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    /// Index of the present vase; -1 = none.
    int VaseIndex() const { return vaseIndex; }
    /// Lifts the bouquet, and lets the vase disappear. `next` is the vase that will follow, to whose shape the bouquet
    /// changes already; -1 = none. Returns the duration in seconds.
    float HideVase(int next = -1);
    /// Removes the vase at once, and puts the bouquet on the table.
    void RemoveVase();
    /// Lets a vase appear, and puts the bouquet into it. Returns the duration in seconds.
    float ShowVase(int index);
    /// Lowers the bouquet to the table. Returns the duration in seconds.
    float PutDown();

    /// Plays a sound for a new flower of this group.
    void PlayFlower(int group);
    /// Lets the table turn with these settings for `timeOfActionConfig` seconds.
    void Spin(const FloristRotorConfig& config);
    /// Switches the light of the finale on or off, which also changes the shadow.
    void SetFinalLight(bool value);

    /// For developers: fills the bouquet, takes the first vase, and continues with the step after that.
    void TeleportToTimeLapse();

    Finale::Settings FinaleSettings() const override;
    std::shared_ptr<IMinigameRestorableData> CurrentWork() const override;
    void OnEntered() override;
    void OnMinigameReady() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override;

protected:
    bool IsLeftOut(const std::string& state) const override;
    void OnStepEntered(const std::string& from) override;
    bool GoesOnByItself(const std::string& state) const override { return state == "Timelapse"; }
    bool ReportsLeaving() const override { return true; }
    TableState* MakeState(const std::string& state, Engine::SceneObject& object) override;
    void Update() override;

private:
    void ShowShadow();
    float MoveBouquet(float height, float seconds, Engine::Ease ease = Engine::Ease::InOutSine);

    std::vector<Modules::Sound::RandomSoundList> flowerSounds; // for each group
    Engine::Ref<Engine::SceneObject> vase;
    int vaseIndex = -1;
    bool isFinalLight = false, hasFlowers = false;
    bool isChangingVase = false; // the next vase will replace one that HideVase() has removed
    float remainingSpinTime = 0;
    const Rotor::Config* spinConfig = nullptr;
};

using FloristGameplayState = StateOf<MinigameController>;

} // namespace QuonMinigames::Florist
