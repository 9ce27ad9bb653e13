/*
 * Lists the members of the account requests and responses for FIELDS, and includes Alliance.h
 * because the header only forward-declares the AllianceInfo that PlayerProfileResponse points to.
 */
#include "model/net/AccountRequests.h"
#include "model/alliance/Alliance.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(CreateNewAccountRequest, AccountID, LegacyAccountID, CopyFromAccount)
FIELDS(GameVersionResponse, LatestClientVersion, LatestGameDataVersion, MaintenanceModeEnabled)
FIELDS(ChangeUserNameRequest, AccountID, Username)
FIELDS(ChangePortraitRequest, AccountID, IconId)
FIELDS(ChangeTitleRequest, AccountID, TitleId)
FIELDS(ClientActionRequest, AccountID, ClientAction, ActionAmount)
FIELDS(PlayerProfileResponse, AllianceInfo, UserAccount)
FIELDS(FeatureUnlockRequest, AccountID, FeatureUnlocks)
FIELDS(FindAccountsResponse, Results)
FIELDS(DebugServerTimeOffsetRequest, AccountID, ServerOffset)
FIELDS(DebugServerTimeOffsetResponse, Success)
FIELDS(SetMaintenanceModeRequest, Enabled)
