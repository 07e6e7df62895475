#pragma once

#include "base/DateTime.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "tests/OwnFolder.h"
#include "tests/Print.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

/// An engine that reads and writes below the system's temporary folder only. Chance is the same at each run,
/// unless CHANCE is another number.
struct TestApplication : Engine::Application {
    static std::string Folder() { return OwnFolder("sdk_tests"); }

    explicit TestApplication(std::string contentFolder = Folder() + "/content")
        : Application({.contentFolder = std::move(contentFolder), .dataFolder = Folder()}) {
        random = Base::Random(Chance());
        clock.SetUtcTicks((clock.UtcNow().Date() + Base::TimeSpan::FromHours(12)).Ticks()); // the same for early birds
    }
    ~TestApplication() {
        Quit(); // it may still write
        std::filesystem::remove_all(Folder());
    }

    /// Frames of this length, until `done`; a server takes its own time, and on a busy machine much of it. Only a test
    /// that hangs ends here.
    template <class Done>
    int RunUntil(Done done, double frame = 0) {
        int frames = 0;
        for (const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(10); !done(); ++frames) {
            RunFrame(frame);
            if (std::chrono::steady_clock::now() > end) throw std::runtime_error("no answer");
        }
        return frames;
    }

private:
    /// Two applications of one test are two devices, and have no names in common.
    static std::uint64_t Chance() {
        static const char* const wanted = std::getenv("CHANCE");
        static const testing::TestInfo* test = nullptr;
        const std::uint64_t chance = wanted ? std::strtoull(wanted, nullptr, 10) : 1;
        const testing::TestInfo* const current = testing::UnitTest::GetInstance()->current_test_info();
        if (!test || test != current) Base::RepeatSeeds(chance);
        test = current;
        return chance;
    }

    /// A change that nobody marks is lost when the game ends at once.
    Base::Connection unmarked = Engine::Log::Written().Subscribe([](auto, const std::string& text, auto&) {
        if (text.ends_with(" was changed and not marked for saving")) ADD_FAILURE() << text;
    });
};
