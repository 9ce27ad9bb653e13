#pragma once

enum class ClientActionType : int;

/// The game's own pages in the web.
namespace CommunityLinks {

/// Opens one in the browser. The server is told of the visit, since quests ask for it.
void Visit(ClientActionType page);

}  // namespace CommunityLinks
