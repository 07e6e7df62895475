#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "match3/tools/ToolWindow.h"

#include <map>
#include <optional>

namespace Engine {
class TextField;
}

namespace Puzzle::Match3 {

struct RulesSettings;

/// How the window of the rules shows their records: headings, and the fields below them.
class RulesForm final : public Engine::Config {
public:
    struct Row {
        std::string heading;
        std::string field, label; // without a label by its own name
        std::vector<double> range;
        std::string record; // how what stands in the field is shown, if that is more than a number
        void Describe(Base::Fields& f) { FIELDS(f, heading, field, label, range, record); }
    };
    std::map<std::string, std::vector<Row>> records;

    void Describe(Base::Fields& f) override { FIELDS(f, records); }
};

/// Lets designers tune the rules while they play. Levels under way follow.
class RulesWindow final : public Engine::Component {
public:
    void Open(RulesSettings& rules);

private:
    struct Page {
        std::string title, record, path; // the path ends with a dot, or is empty
    };

    void Draw();
    void DrawRow(const RulesForm::Row& row);
    void DrawChoices(const Base::ListType& list, void* field);
    void Save();

    std::optional<ToolWindow> window;
    std::shared_ptr<const RulesForm> form;
    RulesSettings* settings = nullptr;
    std::vector<Page> pages;                                                                     // the last one is open
    std::vector<std::pair<Engine::Ref<Engine::TextField>, std::function<std::string()>>> fields; // with what they show
};

} // namespace Puzzle::Match3
