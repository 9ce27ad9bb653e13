/*
 * Loads the records beside the program, binds a client data manager as the service for them and
 * fills it; the destructor ends the client before the earlier provider is put back.
 */
#include "tests/content/GameRecords.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/content/Content.h"
#include "model/data/StaticDataCatalog.h"
#include "server/Rewards.h"
#include "services/ServiceLocator.h"
#include "tests/start/EndClient.h"

GameRecords::GameRecords() {
    CatalogReader reader;
    reader.ReadFolder(Content::FolderBesideProgram() / "records");
    // Faults in the records are only logged; the manager is still populated with what was read.
    for (const std::string& fault : reader.Faults())
        Log::Error(fault);
    ServiceLocator::Bind<ClientStaticDataManager, StaticDataManager>(
        std::make_shared<SingletonProvider<ClientStaticDataManager>>());
    CommonServiceProvider::Provider = &ServiceLocator::Provider();
    _manager = ServiceLocator::Get<StaticDataManager>();
    _manager->Populate(reader.Records());
}

GameRecords::~GameRecords() {
    EndClient();
    CommonServiceProvider::Provider = _providerBefore;
}

std::shared_ptr<UserAccount> GameRecords::NewAccount(const std::string& id) const { return ::NewAccount(id); }
