#include "model/net/ExpeditionRequests.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(ExpeditionStartRequest, AccountID, ExpeditionsToStartWithCharacters)
FIELDS(ExpeditionStartResponse, UserAccount, ExpeditionIds)
FIELDS(ExpeditionCollectRequest, AccountID, ExpeditionId, CollectAll)
FIELDS(ExpeditionCollectResponse, UserAccount, Loot)
FIELDS(ExpeditionSpeedUpRequest, AccountID, ExpeditionId)
FIELDS(ExpeditionSpeedUpResponse, UserAccount)
FIELDS(ExpeditionCancelRequest, AccountID, ExpeditionId)
FIELDS(ExpeditionCancelResponse, UserAccount)
FIELDS(ExpeditionUpgradeRequest, AccountID, UpgradeType, ExpeditionId)
FIELDS(ExpeditionUpgradeResponse, UserAccount)
