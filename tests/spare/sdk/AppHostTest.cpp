/*
 * Tests the application host and the services around it: the start of plugins and the notification
 * of handlers, the storage of records, task pipelines, and callbacks that native code can call.
 * Most tests use a fixture with a simulated application, whose time moves only when a test calls
 * RunFrame(), so a routine that waits for the next frame stays where it is until then. Plugins and
 * handlers write to one shared text, which shows the order of their calls. The storage tests
 * change or damage the files between loading and saving to see which copy of a record is used.
 */
#include "base/OrderedMap.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/apphost/CallbackWrappers.h"
#include "spare/sdk/apphost/DataSources.h"
#include "spare/sdk/apphost/Pipelines.h"
#include "spare/sdk/native/FeskAndroidJava.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

#include <numeric>

using namespace Modules::Vorrel;
using testing::ElementsAre;
namespace Files = Engine::Files;

namespace {

/// Names of the plugins and handlers that were called, each followed by a sign for the call: 'c' configure, 'r' run,
/// '+' launch, '>' resume, '|' pause, '-' quit. Setup() adds only the name.
std::string calls;

// The name and the layer are template arguments, so each combination is a type of its own. The
// host tells plugins apart by type and would reject two plugins of the same type.
template <char name, AppHostLayer layer>
struct Plugin : IAppHostPlugin {
    bool fails = false;
    AppHostLayer Layer() const override { return layer; }
    void Setup(CommonAppHostBuilder&) override { calls += name; }
    Engine::Routine ConfigureAsync(AppHost&) override {
        // Nothing is logged before the next frame, which lets a test look at the host while it is
        // still starting.
        co_await Engine::NextFrame();
        calls += std::string(1, name) + "c ";
        // Thrown after the entry in the log, so a failing plugin still shows that its turn came.
        if (fails) throw std::runtime_error("broken");
    }
    Engine::Routine RunAsync(AppHost&) override {
        calls += std::string(1, name) + "r ";
        co_return;
    }
};

struct Handler : IAppLifecycleHandler {
    explicit Handler(std::string name) : name(std::move(name)) {}
    void OnAppLaunch() override { calls += name + "+ "; }
    void OnAppResume() override { calls += name + "> "; }
    void OnAppPause() override {
        calls += name + "| ";
        // Adds a handler while the dispatcher is going through its list. This happens at every
        // pause, so the same handler can be added again.
        if (next) AppHost::Instance()->AppLifecycleDispatcher().Add(*next);
    }
    void OnAppQuit() override {
        calls += name + "- ";
        if (fails) throw std::runtime_error("broken");
    }
    std::string name;
    Handler* next = nullptr;
    bool fails = false;
};

// The default values show whether a record was loaded: 5 and "jump" appear when nothing was read
// from a storage.
struct Options : Storage::DataModelSingleton<Options> {
    int volume = 5;
    std::map<std::string, int> keys{{"jump", 32}};
    void Describe(Base::Fields& f) override { FIELDS(f, volume, keys); }
};

struct AppHostTest : testing::Test {
    TestApplication app;
    // The log outlives a test, so it is emptied before the next one begins.
    AppHostTest() { calls.clear(); }
};

} // namespace

TEST_F(AppHostTest, RunsPluginsByLayersAndNotifiesHandlers) {
    Handler first("1"), second("2"), third("3");
    auto builder = AppHost::CreateDefault();
    builder.AddPlugin(std::make_shared<Plugin<'C', AppHostLayer::Application>>());
    builder.AddPlugin(std::make_shared<Plugin<'A', AppHostLayer::Internal>>());
    builder.AddPlugin(std::make_shared<Plugin<'B', AppHostLayer::Internal>>());
    // The builder refuses a second plugin of the same type, even if it is another object.
    EXPECT_THROW(builder.AddPlugin(std::make_shared<Plugin<'B', AppHostLayer::Internal>>()), std::logic_error);
    const auto host = builder.BuildAndRunAsync(second);
    EXPECT_TRUE(host->Starting().IsRunning());
    // Once the host has been built, its builder accepts no more changes.
    EXPECT_THROW(builder.SetServiceContainer(nullptr), std::logic_error);
    host->AppLifecycleDispatcher().Add(first, AppHostLayer::Internal);
    // Setup() runs during the build, in the order of adding and regardless of the layers. The
    // exchange also empties the log for the next step.
    EXPECT_EQ(std::exchange(calls, {}), "CAB");
    for (int i = 0; i < 9; ++i) app.RunFrame(0.1);
    // The Internal layer is configured and run completely before the Application layer begins,
    // although C was added first. Within a layer, all plugins are configured before the first one
    // runs. Handler 1 comes before 2 because of its layer, and everyone is launched before anyone
    // is resumed.
    EXPECT_EQ(std::exchange(calls, {}), "Ac Bc Ar Br Cc Cr 1+ 2+ 1> 2> ");
    EXPECT_TRUE(host->IsLaunched());

    second.next = &third;
    // Pausing goes backwards through the handlers. The second Pause() notifies nobody, since the
    // host is paused already.
    for (int i = 0; i < 2; ++i) app.Pause();
    EXPECT_EQ(std::exchange(calls, {}), "2| 1| ") << "a handler that was added during the call is not called yet";
    app.Resume();
    EXPECT_EQ(std::exchange(calls, {}), "1> 2> 3> ");

    // Only one host can be attached at a time, and the first one is still running.
    EXPECT_THROW(AppHost::AttachAppHost(CommonAppHostBuilder().Build().get()), std::logic_error);
    // Handlers 3 and 2 throw when the application quits. Handler 1 must be called all the same, so
    // the errors are collected and thrown together at the end.
    second.fails = third.fails = true;
    try {
        host->ProcessAppQuit();
        FAIL() << "exceptions of the handlers must reach the caller";
    } catch (const AggregateException& errors) {
        EXPECT_EQ(errors.InnerExceptions.size(), 2u);
    }
    // Quitting a resumed host pauses it first. Handler 2 adds handler 3 again during that pause,
    // yet 3 is told to quit once, so adding a known handler does not duplicate it.
    EXPECT_EQ(calls, "3| 2| 1| 3- 2- 1- ");
    EXPECT_EQ(AppHost::Instance(), nullptr);
}

TEST_F(AppHostTest, HandlersCanBeDestroyedDuringANotification) {
    struct Guest : IAppLifecycleHandler {
        AppLifecycleDispatcher& all;
        std::unique_ptr<Guest> other;
        explicit Guest(AppLifecycleDispatcher& all) : all(all) { all.Add(*this); }
        // The handler removes itself, so the dispatcher must outlive it; `first` is declared after
        // `all` for this reason.
        ~Guest() override { all.Remove(*this); }
        void OnAppPause() override { other.reset(); }
    };
    AppLifecycleDispatcher all;
    Guest first(all);
    first.other = std::make_unique<Guest>(all);
    const auto pause = [](IAppLifecycleHandler& handler) { handler.OnAppPause(); };
    // `first` is called first and destroys the other guest, which is next in the list. The
    // dispatcher has to notice the removal during its loop, or it would call a destroyed object.
    all.EnumerateForward(pause);
    EXPECT_EQ(all.Count(), 1u);
    all.EnumerateForward(pause);
}

TEST_F(AppHostTest, FailingPluginPreventsTheLaunch) {
    Handler handler("1");
    CommonAppHostBuilder builder;
    auto plugin = std::make_shared<Plugin<'A', AppHostLayer::Internal>>();
    plugin->fails = true;
    builder.AddPlugin(plugin).AddPlugin(std::make_shared<Plugin<'B', AppHostLayer::Application>>());
    builder.AddAppLifecycleHandler(handler);
    const auto host = builder.BuildAndRunAsync();
    for (int i = 0; i < 9; ++i) app.RunFrame(0.1);
    // Both plugins are set up, but after A has failed, B is not configured, no plugin runs and the
    // handler hears nothing. The start still ends instead of hanging.
    EXPECT_EQ(calls, "ABAc ");
    EXPECT_FALSE(host->Starting().IsRunning() || host->IsLaunched());
}

TEST_F(AppHostTest, FindsPluginsAndHandlers) {
    AppHostPluginsHub hub;
    using First = Plugin<'A', AppHostLayer::Internal>;
    using Last = Plugin<'C', AppHostLayer::Application>;
    const auto last = std::make_shared<Last>();
    hub.AddPlugin(last);
    hub.AddPlugin(std::make_shared<First>());
    // The chunks are sorted by layer, not by the order of adding.
    EXPECT_EQ(hub.Chunks().front().Layer, AppHostLayer::Internal);
    EXPECT_EQ(hub.GetChunk(AppHostLayer::Application)->Get<Last>(), last.get());
    EXPECT_FALSE(hub.GetChunk(AppHostLayer::Application)->Get<First>());
    EXPECT_TRUE(hub.ContainsPlugin<First>() && hub.ContainsPlugin(*last));
    EXPECT_TRUE(hub.RemovePlugin<Last>());
    // Removing the last plugin of a layer removes its chunk as well.
    EXPECT_FALSE(hub.RemovePlugin<Last>() || hub.ContainsPlugin(*last) || hub.ContainsChunk(AppHostLayer::Application));

    AppLifecycleDispatcher handlers;
    Handler known("1"), stranger("2");
    handlers.Add(known, AppHostLayer::Internal, 7);
    // The handler is known already, so this call changes nothing: the order stays 7.
    handlers.Add(known, AppHostLayer::Application);
    EXPECT_EQ(handlers.TryGetDescriptor(known)->Order, 7);
    EXPECT_FALSE(handlers.TryGetDescriptor(stranger));
}

TEST_F(AppHostTest, RecordIsStoredWithABackup) {
    using namespace Storage;
    const std::string file = app.settings.dataFolder + "/Roaming/Options.dat",
                      backup = app.settings.dataFolder + "/Roaming/Options_bak.dat";
    FileSystemDataSource<Options> source({"Options.dat"});
    const auto save = [&](int volume) {
        source.Load();
        source.DataModel()->volume = volume;
        EXPECT_TRUE(source.DataModel()->Save());
    };
    const auto load = [&] {
        // Closes the record without saving it, so that Load() has to read the files and not the
        // values in memory.
        source.Close(false);
        source.Load();
        return source.DataModel()->volume;
    };
    EXPECT_EQ(load(), 5);
    // The first save finds no older file and makes no backup. The second one keeps the 6 as the
    // backup and writes 7. So a damaged file leads back to 6, and two damaged files lead to the
    // default 5.
    save(6);
    EXPECT_FALSE(Files::Exists(backup));
    save(7);
    EXPECT_EQ(load(), 7);
    Files::Write(file, "nonsense");
    EXPECT_EQ(load(), 6);
    Files::Write(backup, "nonsense");
    EXPECT_EQ(load(), 5);
    source.Delete();
    EXPECT_FALSE(source.IsExists());

    struct Strict final : ISerializer { // serializer of an application
        JsonDataSerializer json;
        std::string Write(const Base::FieldType& type, const void* value) const override {
            return json.Write(type, value);
        }
        Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const override {
            // Throws where the other serializers return an error. The source must treat both alike
            // and turn to the backup, which holds 8.
            if (!json.Read(data, type, value)) throw std::runtime_error("damaged");
            return {};
        }
        bool IsText() const override { return true; }
    };
    FileSystemDataSource<Options> strict({.Path = "Options.dat", .Serializer = std::make_shared<Strict>()});
    Files::Write(backup, R"({"volume": 8})");
    Files::Write(file, "nonsense");
    strict.Load();
    EXPECT_EQ(strict.DataModel()->volume, 8);

    const auto memory = std::make_shared<InMemoryKeyValueStorage>();
    // Two sources share one storage and one key, so the second sees what the first has saved, and
    // nothing that is only in its memory.
    KeyValueDataSource<Options> inMemory({"options", memory, std::make_shared<BsonDataSerializer>()}),
        reopened({"options", memory, std::make_shared<BsonDataSerializer>()});
    inMemory.Load();
    inMemory.DataModel()->volume = 9;
    // Replaces the default entry "jump". After reading, it must be gone and not be merged with the
    // stored entries.
    inMemory.DataModel()->keys = {{"run", 33}};
    EXPECT_TRUE(inMemory.Save());
    reopened.Load();
    EXPECT_EQ(reopened.DataModel()->volume, 9);
    EXPECT_EQ(reopened.DataModel()->keys, inMemory.DataModel()->keys);
    // A key of blanks only is refused.
    EXPECT_THROW(KeyValueDataSource<Options>({" "}), std::invalid_argument);
}

TEST_F(AppHostTest, SerializersAcceptAllFieldTypes) {
    const std::vector<std::string> names{"Ann", "Bob"};
    const std::map<std::string, float> prices{{"lamp", 1.5f}};
    const Storage::BsonDataSerializer bson;
    const Storage::JsonDataSerializer json;
    for (const Storage::ISerializer* serializer : std::initializer_list<const Storage::ISerializer*>{&bson, &json}) {
        // Not empty at first, because reading must replace old elements and not add to them.
        std::vector<std::string> readNames{"Eve"};
        std::map<std::string, float> readPrices{{"vase", 2.0f}};
        EXPECT_TRUE(serializer->Deserialize(serializer->Serialize(names), readNames));
        EXPECT_TRUE(serializer->Deserialize(serializer->Serialize(prices), readPrices));
        EXPECT_TRUE(readNames == names && readPrices == prices);
        EXPECT_FALSE(serializer->Deserialize("{", readNames));
        // Twelve elements, so that some indices have two digits. BSON names the elements of an
        // array by their index as text, and in alphabetical order "10" would come before "2".
        std::vector<int> many(12), readMany;
        std::iota(many.begin(), many.end(), 0);
        EXPECT_TRUE(serializer->Deserialize(serializer->Serialize(many), readMany));
        EXPECT_EQ(readMany, many);
        // Neither the names nor the numbers are sorted, so a reader that sorts them would be
        // noticed.
        const Base::OrderedMap<std::string, int> ranks{{"third", 3}, {"first", 1}, {"second", 2}};
        Base::OrderedMap<std::string, int> readRanks;
        EXPECT_TRUE(serializer->Deserialize(serializer->Serialize(ranks), readRanks));
        EXPECT_TRUE(readRanks == ranks) << "the order of the entries is kept";
    }
    EXPECT_THROW((void)bson.Serialize(5), std::exception) << "BSON can't store a single number";
}

TEST_F(AppHostTest, RecordsCanBeInAnyFilesAndFailedWritesChangeNothing) {
    using namespace Storage;
    // Keeps the files in a map that a test can compare as a whole. With isFull set, moving a file
    // fails before anything has changed.
    struct InMemory final : IFileSystemStorage {
        std::map<std::string, std::string> files;
        std::string GetRootPath(StorageScope scope) const override { return Base::NameOf(scope); }
        bool FileExists(const std::string& path) const override { return files.contains(path); }
        std::string OpenFile(const std::string& path) const override { return files.at(path); }
        void CreateFile(const std::string& path, std::string_view content) override { files[path] = content; }
        void CopyFile(const std::string& source, const std::string& destination) override {
            files[destination] = files.at(source);
        }
        void MoveFile(const std::string& source, const std::string& destination) override {
            if (isFull) throw std::runtime_error("full");
            // extract() takes the entry out of the map, so the source path is gone after the move.
            files[destination] = files.extract(source).mapped();
        }
        bool isFull = false;
        void DeleteFile(const std::string& path) override { files.erase(path); }
    };
    const auto memory = std::make_shared<InMemory>();
    FileSystemDataSource<Options> source({.Path = "Options.dat", .Scope = StorageScope::Local, .Storage = memory});
    source.Load();
    for (const int volume : {6, 7}) {
        source.DataModel()->volume = volume;
        EXPECT_TRUE(source.Save());
    }
    // A copy for the comparison below. It has two entries, the record and its backup, so saving
    // leaves no temporary file behind.
    const auto saved = memory->files;
    EXPECT_EQ(saved.size(), 2u);
    EXPECT_EQ(source.Peek(DataSourceFileKind::Backup)->volume, 6);
    source.DataModel()->keys[std::string(1, '\0')] = 1; // BSON allows no null characters in names
    // A record that can't be serialized makes Save() return false, before any file is touched. A
    // failing storage, further below, throws instead.
    EXPECT_FALSE(source.Save());
    EXPECT_EQ(memory->files, saved);
    EXPECT_EQ(source.place.Scope, StorageScope::Local);

    DataSourceHub hub;
    const DataSourceFactory factory;
    // Affects the new source as well, because it uses the same storage object.
    memory->isFull = true;
    const auto failing = std::make_shared<FileSystemDataSource<Options>>(
        FileDataSource::Place{.Path = "/whole/Options.dat", .Storage = memory});
    EXPECT_EQ(failing->place.Scope, StorageScope::Undefined);
    hub.Add(failing);
    hub.Add(factory.CreateDefaultKeyValueDataSource<Options>("key", "second"));
    // The records have to be loaded before SaveAll() has anything to write.
    for (auto& [name, dataSource] : hub.All()) dataSource->Load();
    EXPECT_THROW(hub.SaveAll(), std::runtime_error) << "the failure must reach the caller";
    // This source has been saved although SaveAll() threw.
    EXPECT_TRUE(hub.GetDataSource("second")->IsExists());

    CommonFileSystemStorage device;
    IHierarchicalFileSystemStorage& files = device;
    const std::string folder = app.settings.dataFolder + "/kept";
    files.CreateDirectory(folder);
    files.CreateFile(folder + "/a", "text");
    files.CopyFile(folder + "/a", folder + "/b");
    EXPECT_EQ(files.OpenFile(folder + "/a"), files.OpenFile(folder + "/b"));
    // CreateFile() may overwrite a file, but copying and moving must not. The two files now
    // differ, so a copy that went through by mistake would show in b.
    files.CreateFile(folder + "/a", "new");
    EXPECT_THROW(files.CopyFile(folder + "/a", folder + "/b"), std::runtime_error);
    EXPECT_THROW(files.MoveFile(folder + "/a", folder + "/b"), std::runtime_error);
    EXPECT_THROW(files.OpenFile(folder + "/c"), std::runtime_error);
    EXPECT_EQ(files.OpenFile(folder + "/b"), "text");
    EXPECT_FALSE(files.FileExists(folder));
    EXPECT_TRUE(files.DirectoryExists(folder) && !files.DirectoryExists(folder + "/a"));
    files.DeleteFile(folder);
    files.DeleteFile(folder + "/a");
    EXPECT_TRUE(files.FileExists(folder + "/b") && !files.FileExists(folder + "/a"))
        << "DeleteFile() does not delete folders";
    // Unlike DeleteFile(), this removes the folder together with the file that is still in it.
    files.DeleteDirectory(folder);
    EXPECT_FALSE(files.DirectoryExists(folder));
}

TEST_F(AppHostTest, HubKnowsTheRecordsOfItsSources) {
    struct Other : Storage::DataModel {
        void Describe(Base::Fields&) override {}
    };
    Storage::DataSourceHub hub;
    const Storage::DataSourceFactory factory;
    hub.Add(factory.CreateDefaultDataSource<Options>());
    hub.Add(factory.CreateDefaultKeyValueDataSource<Options>("key", "second"));
    hub.GetDataSource<Options>()->Load();
    EXPECT_EQ(hub.GetDataSource<Options>().DataModel()->volume, 5);
    // An unknown name gives an empty result, but a known name with the wrong record type is an
    // error and throws.
    EXPECT_FALSE(hub.GetDataSource<Options>("third"));
    EXPECT_THROW(hub.GetDataSource<Other>("second"), std::logic_error);
    const auto other = factory.CreateDefaultKeyValueDataSource<Options>("key", "second");
    // Remove() compares the source itself, not just its name, so an equal looking source can't
    // push out the one in the hub.
    EXPECT_FALSE(hub.Remove(*other)) << "the hub has another source with this name";
    EXPECT_TRUE(hub.Contains("second"));
    EXPECT_EQ(hub.All().begin()->second->Identifier, "Options");
    hub.Clear();
    EXPECT_FALSE(hub.Contains("second"));
}

TEST_F(AppHostTest, SingletonIsSavedWhenTheApplicationPauses) {
    const auto host = AppHost::CreateDefault().BuildAndRunAsync();
    app.RunFrame(0.1);
    // The first access loads the record and adds its source to the running host, which saves it at
    // the pause.
    Options::Instance().volume = 3;
    app.Pause();
    app.Resume();
    Storage::FileSystemDataSource<Options> other({"Options.dat"});
    other.Load();
    EXPECT_EQ(other.DataModel()->volume, 3);
    Options::Instance().volume = 4;
    // Close() saves the 4 and takes the source out of the hub; the next access loads the record
    // again from its file.
    Options::Instance().Close();
    EXPECT_EQ(host->StorageService().DataSources->Count(), 0u);
    EXPECT_EQ(Options::Instance().volume, 4);
    Options::Instance().volume = 5;
    // With false, the 5 is dropped unsaved, so the next access reads the 4 from the last save.
    host->StorageService().DataSources->CloseAll(false);
    EXPECT_EQ(Options::Instance().volume, 4) << "the record is loaded again after CloseAll()";
    Options& kept = Options::Instance();
    kept.volume = 6;
    host->StorageService().DataSources->Clear();
    EXPECT_EQ(&Options::Instance(), &kept) << "Clear() does not unload the record";
    // The source still works without the hub: closing the record saves the 6.
    kept.Close();
    EXPECT_EQ(Options::Instance().volume, 6);
}

TEST_F(AppHostTest, ApplicationConfiguresTheStorageOfItsRecords) {
    EXPECT_THROW(Options::Instance(), std::logic_error) << "no host runs";
    // Replaces just the place of files, so that records are written as JSON text and can be
    // compared as such.
    struct InTexts final : Storage::DataSourceFactory {
        Storage::FileDataSource::Place FilePlace(std::string path, Storage::StorageScope scope) const override {
            return {.Path = path, .Scope = scope, .Serializer = std::make_shared<Storage::JsonDataSerializer>()};
        }
    };
    auto builder = AppHost::CreateDefault();
    Storage::ConfigureStorageService(builder, [](Storage::StorageServiceConfig& config) {
        // Set before it is used in the next line, so the added source already comes from the new
        // factory.
        config.DataSourceFactory = std::make_shared<InTexts>();
        config.DataSources->Add(config.DataSourceFactory->CreateDefaultKeyValueDataSource<Options>("key", "first"));
    });
    const auto host = builder.BuildAndRunAsync();
    app.RunFrame(0.1);
    EXPECT_TRUE(host->StorageService().DataSources->Contains("first"));
    Options::Instance().Save();
    // The text has no blanks, and its fields follow the order in Describe(). The record belongs to
    // the Roaming scope, though the test never says so.
    EXPECT_EQ(Files::Read(Storage::StorageService::GetScopeLocation(Storage::StorageScope::Roaming) + "/Options.dat"),
              R"({"volume":5,"keys":{"jump":32}})");

    // Every static Java call returns its own method name as a path, which shows which method a
    // scope asks for.
    app.The<Modules::General::AndroidJava>().callStatic = [](auto&, auto& method, auto&) { return "/" + method; };
    EXPECT_EQ(Storage::StorageService::GetScopeLocation(Storage::StorageScope::Cache), "/getCacheStoragePath");
    // This scope gets a folder of its own below the path from Java, while the cache uses the path
    // as it is.
    EXPECT_EQ(Storage::StorageService::GetScopeLocation(Storage::StorageScope::Local), "/getInternalStoragePath/Local");
}

namespace {

// A task that writes its text into the context of the pipeline, so the context shows which tasks
// ran and in which order. The text "x" also cancels the pipeline, and "!" throws.
struct Note : Pipeline::IPipelineTask<std::string> {
    std::string text;
    Pipeline::PipelineTaskRunCase when{};
    Pipeline::PipelineTaskStatus status = Pipeline::PipelineTaskStatus::Succeeded;
    Note(std::string text, Pipeline::PipelineTaskRunCase when, bool succeeds = true)
        : text(std::move(text)), when(when) {
        if (!succeeds) status = Pipeline::PipelineTaskStatus::Failed;
    }
    Pipeline::PipelineTaskRunCase RunCase() const override { return when; }
    Engine::RoutineOf<Pipeline::PipelineTaskStatus> ExecuteAsync(Pipeline::PipelineBase& pipeline,
                                                                 std::string& notes) override {
        // A task takes at least one frame, so the test can look at pipelines that are still
        // waiting.
        co_await Engine::NextFrame();
        notes += text;
        // Cancelling does not end the task itself: it goes on and returns its status.
        if (text == "x") pipeline.Cancel();
        if (text == "!") throw std::runtime_error("no ink");
        co_return status;
    }
};

} // namespace

TEST_F(AppHostTest, PipelinesRunOneAfterAnother) {
    using namespace Pipeline;
    using enum PipelineTaskRunCase;
    const auto add = [](std::initializer_list<Note> notes) {
        PipelineBuilder<std::string> builder;
        // The elements of an initializer list are constant, so each task is copied.
        for (auto& note : notes) builder.AddTask(std::make_shared<Note>(note));
        return builder.BuildAndSubmit();
    };
    // b fails, so c is skipped, d runs because of the failure and e runs in any case: "abde".
    const auto failing = add({{"a", None}, {"b", None, false}, {"c", None}, {"d", OnFailure}, {"e", Always}});
    // x cancels the pipeline and also returns Failed. The cancellation decides the final status,
    // and y is not run as if after a failure.
    const auto cancelled = add({{"x", None, false}, {"y", OnFailure}, {"z", OnCancel}, {"e", Always}});
    const auto empty = add({});
    // BuildAndSubmit() has already handed this pipeline to the executor, which does not take it
    // twice.
    EXPECT_THROW(PipelineExecutor::Instance().Add(empty), std::logic_error);
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    EXPECT_EQ(cancelled->Context.size(), 0u) << "the second pipeline waits for the first one";
    for (int i = 0; i < 9; ++i) app.RunFrame(0.1);
    EXPECT_EQ(failing->Context + " " + cancelled->Context, "abde xe");
    EXPECT_EQ(failing->Status(), PipelineStatus::Failed);
    EXPECT_EQ(failing->Exceptions().size(), 0u) << "a task that returns Failed adds no exception";
    EXPECT_EQ(cancelled->Status(), PipelineStatus::Canceled);
    EXPECT_EQ(empty->Status(), PipelineStatus::Succeeded);
    EXPECT_FALSE(PipelineExecutor::Instance().IsRunning());

    const auto broken = add({{"!", None}});
    int lines = 0;
    // Counts messages with exactly this text: the exception of a task must be logged once, and not
    // again by the executor.
    const auto listening =
        Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { lines += text == "no ink"; });
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    EXPECT_EQ(lines, 1);
    // Stops the test here if there is no exception, as the next line reads the first element.
    ASSERT_EQ(broken->Exceptions().size(), 1u);
    EXPECT_THROW(std::rethrow_exception(broken->Exceptions()[0]), std::runtime_error);

    PipelineBuilder<std::string> builder;
    const auto open = builder.Build();
    const auto late = std::make_shared<Note>("late", None);
    // Added after Build(), yet `open` runs it: the pipeline shares the builder's tasks. It also
    // runs this very object, so the test can follow its status.
    builder.AddTask(late);
    EXPECT_EQ(late->Status(), PipelineTaskStatus::None);
    PipelineExecutor::Instance().Add(open);
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    EXPECT_EQ(open->Context, "late");
    EXPECT_EQ(late->Status(), PipelineTaskStatus::Succeeded);

    // All three are queued, but the middle one is also started by a routine of the test. If the
    // executor ran it again, the result would be "bbc".
    const auto first = add({{"a", None}}), taken = add({{"b", None}}), last = add({{"c", None}});
    app.scenes.routines.Start([&]() -> Engine::Routine { co_await taken->ExecuteAsync(); });
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(taken->Context + last->Context, "bc") << "the executor skips a pipeline that was run elsewhere";

    std::string config;
    ConfigurationQueue<std::string> queue;
    queue.Add([](std::string& text) -> Engine::Routine {
        co_await Engine::NextFrame();
        text += "1";
    });
    // A plain function can stand beside a routine. It must wait until the routine before it has
    // finished, or the text would be "21".
    queue.Add([](std::string& text) { text += "2"; });
    app.scenes.routines.Start([&] { return queue.Process(config); });
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    EXPECT_EQ(config, "12");
}

TEST(CallbackWrappers, CanBeCalledUntilReleased) {
    using namespace InteropServices;
    std::vector<int> received;
    const auto record = [&](std::int32_t value) { received.push_back(value); };
    std::weak_ptr<Int32CallbackWrapper> once, often;
    Int32Callback forOnce, forOften;
    {
        // Both wrappers lose their owners at the end of this block. They must stay alive by
        // themselves, because native code holds no more than a plain pointer.
        const auto first = Int32CallbackWrapper::Make(record);
        const auto second = Int32CallbackWrapper::Make(record, CallbackWrapperOptions::None);
        once = first, often = second;
        forOnce = first->GetCallback(), forOften = second->GetCallback();
        EXPECT_EQ(second->GetCallback().ptr, forOften.ptr);
    }
    // Shows that the wrapper has survived the block. After its one call, a use count of 1 means
    // that it no longer holds itself.
    const auto stillHeld = once.lock();
    forOnce.callback(forOnce.ptr, 1);
    forOnce.callback(forOnce.ptr, 9); // ignored: a transient callback can be called once
    EXPECT_EQ(stillHeld.use_count(), 1);
    for (int i = 2; i < 5; ++i) forOften.callback(forOften.ptr, i);
    forOften.callback(nullptr, 9);
    // Without the transient option, a wrapper lives until it is disposed. The pointer from lock()
    // is gone at the end of this statement, so the wrapper expires at once.
    often.lock()->Dispose();
    EXPECT_TRUE(often.expired());
    // The pointer now belongs to no wrapper, and the call is ignored.
    forOften.callback(forOften.ptr, 9);
    EXPECT_THAT(received, ElementsAre(1, 2, 3, 4));

    const auto other = BooleanCallbackWrapper::Make([&](bool) { received.clear(); }, CallbackWrapperOptions::None);
    const BooleanCallback forOther = other->GetCallback();
    forOften.callback(forOther.ptr, 9); // called with the wrong type, which releases the wrapper
    forOther.callback(forOther.ptr, true);
    // Neither callback ran: `record` would have made it five elements, and the lambda of `other`
    // none.
    EXPECT_EQ(received.size(), 4u);

    const auto json = MakeJsonCallbackWrapper<std::vector<int>>([&](auto& list) { received = list; });
    const StringCallback callback = json->GetCallback();
    // The wrapper parses the text before the handler is called, so the handler receives a list.
    callback.callback(callback.ptr, "[7, 8]");
    EXPECT_THAT(received, ElementsAre(7, 8));

    // Plays the part of Java: takes the wrapper out of the value, calls it and returns the name of
    // the Java interface it stands for.
    const auto complete = [](const Modules::General::JavaValue& value, const Modules::General::JavaArguments& args) {
        const auto& wrapper = *std::get<std::shared_ptr<const Modules::General::FeskAndroidCallback>>(value);
        wrapper.OnCallback(args);
        return wrapper.interfaceName;
    };
    EXPECT_EQ(complete(AndroidJni::MakeCallbackWrapper<std::int32_t>(record), {9}),
              "org.vorrel.foundation.callbacks.EngineInt32Callback");
    // The 9 was added to the list from the JSON callback above.
    EXPECT_THAT(received, ElementsAre(7, 8, 9));
    complete(AndroidJni::MakeJsonCallbackWrapper<std::vector<int>>([&](auto& list) { received = list; }), {"[1]"});
    EXPECT_THAT(received, ElementsAre(1));
}
