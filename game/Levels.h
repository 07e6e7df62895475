#pragma once

#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3SessionController.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/levels/LevelRepository.h"

/// Lets a person play the levels of the game, one after the other, without the rest of it.
class Levels final : Puzzle::Match3::IFeatureRepository {
public:
    Levels();
    ~Levels() override;

    /// The player goes on where he has stopped, and comes back when he likes.
    void Play(std::function<void()> closed);

private:
    std::shared_ptr<const Puzzle::GameRules> GetRules(const Puzzle::GameData*) override { return rules; }

    std::shared_ptr<const Puzzle::GameRules> rules;
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::LevelRepository levels;
    Puzzle::Match3::MetaGame host;
    std::unique_ptr<Modules::Sound::SoundManager> sounds;
    Puzzle::Match3::LevelFeedback feedback;
    std::unique_ptr<Puzzle::Match3::Match3Service> service; // while levels are played
    std::unique_ptr<Puzzle::Match3::Match3SessionController> sessions;
    Base::Connection closing;
};
