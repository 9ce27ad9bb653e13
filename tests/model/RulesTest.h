/*
 * Serves static data parsed from a JSON string to the code under test: the fixture is itself the
 * global service provider and answers only for the StaticDataManager.
 */
#pragma once
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"
#include "tests/Test.h"

/// Rules with static data of their own, written as in content/records.
struct RulesTest : testing::Test, IServiceProvider {
    explicit RulesTest(std::string_view records) {
        CommonServiceProvider::Provider = this;
        Load(records);
    }
    ~RulesTest() override { CommonServiceProvider::Provider = nullptr; }
    void* GetService(std::string_view className) override { return className == "StaticDataManager" ? &manager : nullptr; }

    // A later call after manager.Dispose() swaps the records. Faults in the JSON fail the test
    // without stopping it, so the manager is populated either way.
    void Load(std::string_view records) {
        CatalogReader reader;
        reader.ReadFile("test.json", records);
        EXPECT_EQ(reader.Faults(), std::vector<std::string>());
        manager.Populate(reader.Records());
    }
    template <class T> T* Get(std::string_view id) { return manager.Get<T>(id); }

    StaticDataManager manager;
};
