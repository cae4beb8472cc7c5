/*
 * Carries requests from sending to their final callback. SendRequest hands a request to a pooled
 * connection at once or queues it; after that, the periodic update reads arrived answers, turns
 * connection states into callbacks and request states, collects the connections that became free,
 * drops idle ones and sends from the queue. The lists behind this live in one Manager under a
 * reentrant lock, which stays held during callbacks, so a callback may send or abort requests and
 * the loops must cope with lists that change. Some requests are sent without a worker; the update
 * reads their answers, or a watcher job does if no update comes.
 */
#include "net/http/http_library_manager.h"

#include <poll.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <map>
#include <set>
#include <thread>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "net/http/authentication.h"
#include "net/http/cookie_jar.h"
#include "net/http/file_connection.h"
#include "net/http/http_connection.h"
#include "net/http/http_proxy.h"
#include "net/http/http_update_delegator.h"
#include "net/http/request_work.h"
#include "net/http/response_cache.h"
#include "net/http/response_reader.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

using ConnectionPtr = std::shared_ptr<HttpConnectionBase>;
using ConnectionList = std::vector<ConnectionPtr>;

// WatchUnread sleeps this long between two checks and skips one check after a visit. An answer
// therefore waits roughly 10 to 20 ms after the last update before the watcher steps in.
constexpr std::chrono::milliseconds MaxAbsence(10);
const engine::TimeSpan AbortGrace = engine::TimeSpan::FromMilliseconds(500);  // then stop waiting for the worker

struct Waiting {
  explicit Waiting(HttpRequestPtr request);
  bool IsOverdue() const;

  HttpRequestPtr request;
  std::string server;  // the key under which connections are pooled
  double since;        // steady seconds: when it was queued, or when another request to its server was last sent
};

// Protected by `lock`. Callbacks run with the lock held and may change any of these lists.
struct Manager {
  // Reentrant because callbacks run with it held and call functions such as SendRequest and
  // AbortAll, which lock it again.
  ReentrantLock lock;
  NewsWait news;

  std::map<std::string, ConnectionList> connections;  // by server; contains every connection
  ConnectionList active;                              // have had a request since they were last free
  ConnectionList free;
  std::vector<Waiting> queue;
  // While this is set, SendRequest only queues, OnUpdate leaves the connections alone, and
  // WaitAndUpdate throws on the thread that runs the callbacks.
  bool isCallingCallbacks = false;
  bool isWatched = false;  // by WatchUnread
  bool isVisited = false;  // since the last check by WatchUnread

  void Visit();
  ConnectionList Unread() const;  // active ones whose request was sent without a worker
  std::vector<int> UnreadSockets();
  void ReadAnswers();
  void WatchUnread();

  bool Dispatch(const Waiting& waiting);
  ConnectionPtr FindOrCreateFreeConnection(const Waiting& waiting);
  void CallCallbacks();
  void EndOverdue();
  void Update(HttpConnectionBase& connection);
  void Finish(HttpConnectionBase& connection);
  void MoveFree();
  void RemoveIdle();
  void SendQueued();
};

// Never destroyed: worker threads outlive main.
Manager& TheManager() {
  static auto* manager = new Manager;
  return *manager;
}

// For all servers together. Each connection uses a file descriptor, and the system limits those.
std::size_t MaxFreeConnections() {
  // Zeroed first, so if getrlimit fails the limit is 0 and no free connection is kept. Otherwise a
  // quarter of the soft limit counts: 200 files allow 50 free connections, and 1024 or more allow
  // 256.
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  return std::min<std::size_t>(256, files.rlim_cur / 4);
}

bool Contains(const ConnectionList& list, const ConnectionPtr& connection) {
  return std::ranges::find(list, connection) != list.end();
}

// Separates connections whose requests are read by the proxy from tunnels to the same server.
std::string GetConnectionKey(HttpRequest& request) {
  const Uri& uri = request.GetUri();
  // A file has its whole address as key, so reads of different files do not count towards one
  // another's limit.
  if (uri.IsFile()) return uri.ToString();
  if (!request.Proxy) return uri.Origin();
  return request.Proxy->Address.Origin() + (request.Work().IsReadByProxy() ? " for " : " to ") + uri.Origin();
}

// The key is taken from the member because the parameter has already been moved from. This relies
// on `request` being declared before `server`, since members are initialized in the order of their
// declaration.
Waiting::Waiting(HttpRequestPtr request)
    : request(std::move(request)), server(GetConnectionKey(*this->request)), since(engine::Clock::SteadySeconds()) {}

bool Waiting::IsOverdue() const {
  // A stream may wait in the queue without end unless its request asks for a timeout. For the
  // others the comparison is strict: waiting exactly as long as Timeout is not yet overdue.
  if (request->UseStreaming() && !request->EnableTimeoutForStreaming) return false;
  return engine::Clock::SteadySeconds() - since > request->Timeout.TotalSeconds();
}

void AbortGuarded(HttpConnectionBase& connection, ConnectionState state) {
  try {
    connection.Abort(state);
  } catch (const engine::NotImplementedError&) {  // a file continues to be read, but its request ends anyway
  }
}

// False if all connections allowed for the server are busy, or no thread is available.
bool Manager::Dispatch(const Waiting& waiting) {
  const HttpRequestPtr& request = waiting.request;
  const ConnectionPtr connection = FindOrCreateFreeConnection(waiting);
  if (!connection) return false;
  request->Work().SetState(RequestState::Processing);
  // If the connection refuses, it stays in the lists it was in, so only the state of the request
  // has to be put back.
  if (!connection->Process(request)) {
    request->Work().SetState(RequestState::Queued);
    return false;
  }
  // A connection recycled since the last MoveFree is free but still listed as active. A second
  // entry would make CallCallbacks update it twice in one visit.
  if (!Contains(active, connection)) active.push_back(connection);
  std::erase(free, connection);
  if (!connection->HasUnreadAnswer()) return true;
  // The set of sockets to watch has just grown, so a wait that is already under way must not go on
  // with the old set.
  news.Interrupt();
  // The exchange starts a watcher only if none is running. WatchUnread clears the flag under the
  // same lock before it ends.
  if (!std::exchange(isWatched, true)) ThreadPool::Run([this] { WatchUnread(); });
  return true;
}

ConnectionPtr Manager::FindOrCreateFreeConnection(const Waiting& waiting) {
  ConnectionList& list = connections[waiting.server];
  // Requests that wait for news are neither limited nor counted. With a limit of 1 and one
  // ordinary request busy, a second ordinary request is refused, but a long poll still gets a
  // connection.
  const bool takesTurn = !waiting.request->Work().WaitsForNews();
  const auto busy = std::ranges::count_if(
      list, [](const ConnectionPtr& other) { return !other->IsFree() && !other->WaitsForNews(); });
  // Checked before looking for a free connection, so that a lowered limit also holds while more
  // connections than that are open.
  if (takesTurn && busy >= HttpLibraryManager::MaxConnectionsPerServer()) return nullptr;
  const auto found = std::ranges::find_if(list, &HttpConnectionBase::IsFree, &ConnectionPtr::operator*);
  if (found != list.end()) return *found;

  ConnectionPtr connection;
  if (waiting.request->GetUri().IsFile()) {
    connection = std::make_shared<FileConnection>(waiting.server);
  } else {
    connection = std::make_shared<HttpConnection>(waiting.server);
  }
  list.push_back(connection);
  // Listed as free from the start, so a connection that refuses its first request can still be
  // found by RemoveIdle.
  free.push_back(connection);
  return connection;
}

ConnectionList Manager::Unread() const {
  ConnectionList unread;
  std::ranges::copy_if(active, std::back_inserter(unread), &HttpConnectionBase::HasUnreadAnswer,
                       &ConnectionPtr::operator*);
  return unread;
}

// Locks for itself because WaitAndUpdate has released the lock by the time the wait asks for the
// sockets.
std::vector<int> Manager::UnreadSockets() {
  const std::lock_guard guard(lock);
  std::vector<int> sockets;
  for (const ConnectionPtr& connection : Unread()) sockets.push_back(connection->Socket());
  return sockets;
}

void Manager::ReadAnswers() {
  const ConnectionList unread = Unread();
  std::vector<pollfd> sockets;
  for (const ConnectionPtr& connection : unread) sockets.push_back({connection->Socket(), POLLIN, 0});
  // A timeout of 0 makes poll return at once. No ready socket and a failed poll are treated alike:
  // the answers are left to a later update.
  if (sockets.empty() || poll(sockets.data(), sockets.size(), 0) <= 0) return;
  for (std::size_t i = 0; i < unread.size(); ++i) {
    // poll also reports errors and hang-ups that were not asked for. Testing for any event lets
    // ReadAnswer notice a broken connection too.
    if (sockets[i].revents != 0) unread[i]->ReadAnswer();
  }
}

// Runs as long as there are such responses. If the program does not update for a while, workers read them.
void Manager::WatchUnread() {
  while (true) {
    std::this_thread::sleep_for(MaxAbsence);
    // Taken after the sleep and released at the end of each round, so the program can use the
    // manager while the watcher sleeps.
    const std::lock_guard guard(lock);
    const ConnectionList unread = Unread();
    if (unread.empty()) {
      // Cleared while the lock is held. A Dispatch that comes later sees it and starts a new
      // watcher, so no unread answer is left without one.
      isWatched = false;
      return;
    }
    // A recent visit or a waiting thread means that the program looks after the sockets itself.
    // The exchange forgets the visit, so the next check needs a new one.
    if (std::exchange(isVisited, false) || news.HasWaiters()) continue;
    for (const ConnectionPtr& connection : unread) connection->ReadAnswer();
    news.Set();
  }
}

// The order matters. Answers are read first so that the callbacks see their results, and MoveFree
// follows the callbacks because these recycle connections. Expired connections go before
// SendQueued could pick them, and requests that were redirected or resent in this visit can still
// leave in it.
void Manager::Visit() {
  isVisited = true;
  ReadAnswers();
  CallCallbacks();
  MoveFree();
  RemoveIdle();
  SendQueued();
}

void Manager::CallCallbacks() {
  // Cleared by a destructor, so that an exception from a callback cannot leave the flag set. Later
  // updates would then skip the connections.
  struct Mark {
    bool& isSet;
    explicit Mark(bool& flag) : isSet(flag) { isSet = true; }
    ~Mark() { isSet = false; }
  } mark(isCallingCallbacks);
  // An index and a copied pointer stay usable if a callback changes the list, where an iterator or
  // a reference might not.
  for (std::size_t i = 0; i < active.size(); ++i) {
    const ConnectionPtr connection = active[i];
    Update(*connection);
  }
  // Still within the mark, because this runs callbacks as well.
  EndOverdue();
}

void Manager::Update(HttpConnectionBase& connection) {
  const HttpRequestPtr request = connection.CurrentRequest();
  if (!request) return;
  const ResponseReaderPtr response = request->Work().Response();
  auto* const protocol = dynamic_cast<UpgradedProtocol*>(response.get());

  switch (connection.State()) {
    case ConnectionState::Processing:
      connection.HandleProgressCallback();
      if (response && response->IsStreamed && response->HasFullFragmentQueue()) connection.HandleCallback();
      // The state is read again because the callbacks above may have aborted the request.
      if (connection.State() == ConnectionState::Processing && request->Work().IsOverdue()) {
        AbortGuarded(connection, ConnectionState::TimedOut);
      }
      return;

    case ConnectionState::Redirected:
      if (request->Work().IsOverdue()) {  // some servers redirect forever
        request->Work().SetState(RequestState::TimedOut);
        return Finish(connection);
      }
      request->Work().SetState(RequestState::Queued);
      // A new entry computes its key afresh, since the redirect may lead to another server. Its
      // waiting time restarts too, but the check above still ends an endless chain.
      queue.emplace_back(request);
      return connection.Recycle();

    case ConnectionState::Upgraded:
      return connection.HandleCallback();

    case ConnectionState::WaitForProtocolShutdown:
      if (protocol) {
        protocol->HandleEvents();
        if (!protocol->IsClosed()) return;
      }
      return Finish(connection);

    case ConnectionState::AbortRequested:
      // The worker may still be using the request and its response, so the end is put off to a
      // later update.
      if (connection.HasWorker()) return;
      if (protocol) {  // it may still have data to deliver, but not for long
        protocol->HandleEvents();
        if (!protocol->IsClosed() && connection.TimeSinceAbort() < AbortGrace) return;
      } else {
        request->Work().SetResponse(nullptr);
        request->Work().SetState(RequestState::Aborted);
      }
      return Finish(connection);

    case ConnectionState::TimedOut:
      // Here the worker is not asked: once the grace period of 500 ms is over, the request ends
      // even if its worker is stuck.
      if (connection.TimeSinceAbort() < AbortGrace) return;
      request->Work().SetResponse(nullptr);
      request->Work().SetState(RequestState::TimedOut);
      return Finish(connection);

    case ConnectionState::WaitForRecycle:
    case ConnectionState::Closed:
      if (response && response->IsStreamed && connection.FinalState() != RequestState::Finished) {
        // AbortAll has already set another state if the request is no longer wanted. Its leftover
        // fragments are then dropped without a callback.
        const bool isWanted = request->State() == RequestState::Processing;
        if (isWanted && response->HasFragments()) connection.HandleCallback();  // the caller may resume after them
        // The callback may just have aborted the request. It must then end as aborted and not with
        // the state of the broken connection.
        if (connection.State() == ConnectionState::AbortRequested) return Update(connection);
        request->Work().SetResponse(nullptr);
      }
      // A state set earlier, such as Aborted by AbortAll, takes precedence over how the connection
      // ended.
      if (request->State() == RequestState::Processing) request->Work().SetState(connection.FinalState());
      request->Work().FinishStreaming();
      return Finish(connection);

    case ConnectionState::Initial:
    case ConnectionState::Free:
      return;
  }
}

// Calls a request's final callback, which may send the same request again.
void Manager::Finish(HttpConnectionBase& connection) {
  const HttpRequestPtr request = connection.CurrentRequest();
  // Read before the callback, which may change the state of the connection.
  const bool wasAborted = connection.State() == ConnectionState::AbortRequested;
  const bool isUsedUp = wasAborted || connection.State() == ConnectionState::WaitForProtocolShutdown;
  connection.HandleCallback();
  // If the callback has sent the request again, its state is now Queued and must be left alone.
  if (request->State() == RequestState::Processing) {  // an upgraded protocol does not change it
    request->Work().SetState(wasAborted ? RequestState::Aborted : RequestState::Finished);
  }
  // A connection that was aborted or spoke another protocol cannot carry a further request, so it
  // is closed before it is recycled.
  if (isUsedUp) connection.CloseNow();
  connection.Recycle();
}

void Manager::MoveFree() {
  const auto isBusy = [](const ConnectionPtr& connection) { return !connection->IsFree(); };
  // The stable partition keeps the busy ones in front and yields the rest, which go to the end of
  // `free`. That list thus stays ordered by idle time, as RemoveIdle needs.
  const auto done = std::ranges::stable_partition(active, isBusy);
  free.insert(free.end(), done.begin(), done.end());
  active.erase(done.begin(), done.end());
}

void Manager::RemoveIdle() {
  // With 260 free connections and a maximum of 256, the first 4 go even if they are not removable
  // yet. The inner minimum keeps the unsigned subtraction from wrapping when there are fewer than
  // the maximum.
  std::size_t surplus = free.size() - std::min(free.size(), MaxFreeConnections());  // the longest idle come first
  std::erase_if(free, [&](const ConnectionPtr& connection) {
    if (surplus == 0 && !connection->IsRemovable()) return false;
    if (surplus > 0) --surplus;
    const auto list = connections.find(connection->ServerAddress());
    // The key may be missing because AbortAll empties the map while `free` keeps its entries. A
    // list that becomes empty is removed, so the map does not grow with the number of servers
    // visited.
    if (list != connections.end() && std::erase(list->second, connection) && list->second.empty()) {
      connections.erase(list);
    }
    connection->Dispose();
    return true;
  });
}

// Callbacks may change the queue, so search it again each time.
void Manager::EndOverdue() {
  while (true) {
    const auto overdue = std::ranges::find_if(queue, &Waiting::IsOverdue);
    if (overdue == queue.end()) return;
    const HttpRequestPtr request = overdue->request;
    // Removed before its callback runs, because SendRequest rejects a request that is still
    // queued. The copied pointer keeps the request alive meanwhile.
    queue.erase(overdue);
    request->Work().SetState(RequestState::TimedOut);
    request->Work().CallCallback();
  }
}

void Manager::SendQueued() {
  // Lower numbers go first, and equal ones keep their order of arrival: 5, 0, -1 are sent as -1,
  // 0, 5.
  const auto priority = [](const Waiting& waiting) { return waiting.request->Priority; };
  if (!std::ranges::is_sorted(queue, {}, priority)) std::ranges::stable_sort(queue, {}, priority);

  std::set<std::string> busyServers, servedServers;
  std::vector<Waiting> rest;
  for (Waiting& waiting : queue) {
    // Once a server has refused a request, later ones for it are held back in this pass, so that
    // they cannot overtake it. Long polls are exempt.
    const bool mayGo = waiting.request->Work().WaitsForNews() || !busyServers.contains(waiting.server);
    // A request that timed out and was sent again waits until its previous worker has released it.
    if (!waiting.request->Work().HasWorker && mayGo) {
      if (Dispatch(waiting)) {
        servedServers.insert(waiting.server);
        continue;
      }
      busyServers.insert(waiting.server);
    }
    // The timeout measures a standstill, not the whole wait. With a Timeout of 60 s and a request
    // leaving every 40 s, the third in line may wait 80 s and is still sent.
    if (servedServers.contains(waiting.server)) waiting.since = engine::Clock::SteadySeconds();
    rest.push_back(std::move(waiting));
  }
  // This replaces the whole queue, so nothing called in the loop above may add to it.
  queue = std::move(rest);
}

}  // namespace

void HttpLibraryManager::SendRequest(const HttpRequestPtr& request) {
  if (request->Uri.IsEmpty()) throw engine::ArgumentError("the request has no address");
  // Holds the process that sent the first request. A child forked before that stores its own id
  // and passes the check.
  static const pid_t program = getpid();
  if (getpid() != program) {
    throw engine::InvalidOperationError(
        "a process forked after the first request cannot send requests: it lacks the threads");
  }
  Manager& manager = TheManager();
  const std::lock_guard guard(manager.lock);
  // A callback may resend its own request, but not in the middle of a download; other callers must wait until the
  // callback has run.
  const bool isServed = request->Work().HasWorker || request->UseStreaming() ||
                        (!manager.isCallingCallbacks && FindConnectionForRequest(*request));
  // The state alone does not tell: after an upgraded protocol has ended, it is still Processing
  // during the final callback, where sending again is allowed.
  const bool isUnderWay = request->State() == RequestState::Processing && isServed;
  if (isUnderWay || std::ranges::find(manager.queue, request, &Waiting::request) != manager.queue.end()) {
    throw engine::InvalidOperationError("the request is already being processed");
  }
  EnsureInitialized();
  request->Work().ForgetOutcome();
  Waiting waiting(request);
  // During callbacks the request is queued, and SendQueued takes it up at the end of the same
  // visit. A worker left over from a timeout also forces it into the queue.
  if (!manager.isCallingCallbacks && !request->Work().HasWorker && manager.Dispatch(waiting)) return;
  request->Work().SetState(RequestState::Queued);
  manager.queue.push_back(std::move(waiting));
}

void HttpLibraryManager::OnUpdate() {
  // When called from a callback, skip the connections, because they are already being updated.
  Manager& manager = TheManager();
  // Does not block the caller's frame if another thread holds the lock. The guard lives until the
  // end of the else branch, so Visit runs with the lock held.
  if (const std::unique_lock guard(manager.lock, std::try_to_lock); !guard) {
    manager.news.Set();  // another thread holds it, so this is left to the next update
  } else if (!manager.isCallingCallbacks) {
    manager.Visit();
  }
  GetFrameUpdateRegistry().Update();
  BufferPool::Maintain();
  ThreadPool::StartMissing();
}

void HttpLibraryManager::WaitAndUpdate(engine::TimeSpan maxWait) {
  Manager& manager = TheManager();
  // The lock is reentrant, so this succeeds inside the thread's own callback, which is the case to
  // reject. The guard is gone before the wait begins, and other threads can go on.
  if (const std::unique_lock guard(manager.lock, std::try_to_lock); guard && manager.isCallingCallbacks) {
    throw engine::InvalidOperationError("a callback cannot wait for requests: they only continue after it returns");
  }
  manager.news.Wait([&] { return manager.UnreadSockets(); }, maxWait);
  OnUpdate();
}

void HttpLibraryManager::WakeUp() { TheManager().news.Set(); }

void HttpLibraryManager::AbortAll(bool allowCallbacks) {
  Manager& manager = TheManager();
  const std::lock_guard guard(manager.lock);
  // The queue is emptied before the first callback, so a request that a callback sends again lands
  // in the new queue and is not aborted here.
  for (const Waiting& waiting : std::exchange(manager.queue, {})) {
    const HttpRequestPtr& request = waiting.request;
    if (!allowCallbacks) request->Callback.Clear();
    request->Work().SetState(RequestState::Aborted);
    request->Work().CallCallback();
  }
  // New requests will open new connections. The old ones stay in `active`, and later updates
  // finish them and run their callbacks.
  for (const auto& [key, list] : std::exchange(manager.connections, {})) {
    for (const ConnectionPtr& connection : list) {
      const HttpRequestPtr request = connection->CurrentRequest();
      if (!request) {
        if (!connection->HasWorker()) connection->Dispose();
        continue;
      }
      if (!allowCallbacks) request->Callback.Clear();
      AbortGuarded(*connection, ConnectionState::Closed);
      request->Work().SetState(RequestState::Aborted);
      if (connection->HasWorker()) request->Work().SetResponse(nullptr);  // its worker may still be reading it
    }
  }
}

void HttpLibraryManager::OnQuit() {
  const std::lock_guard guard(Locker());
  IsQuitting = true;
  ResponseCache::SaveLibrary();
  CookieJar::Save();
  // This calls back queued requests at once but leaves those with a connection to an update, hence
  // the OnUpdate that follows.
  AbortAll(true);
  OnUpdate();
}

void HttpLibraryManager::EnsureInitialized() {
  HttpUpdateDelegator::CheckInstance();
  ResponseCache::CheckSetup();
}

LibraryStatistics HttpLibraryManager::GetStatistics(StatisticsQuery query) {
  const auto has = [&](StatisticsQuery part) { return (static_cast<int>(query) & static_cast<int>(part)) != 0; };
  LibraryStatistics result{.Query = query};
  if (has(StatisticsQuery::Connections)) {
    Manager& manager = TheManager();
    const std::lock_guard guard(manager.lock);
    for (const auto& [key, list] : manager.connections) result.Connections += static_cast<int>(list.size());
    result.ActiveConnections = static_cast<int>(manager.active.size());
    result.FreeConnections = static_cast<int>(manager.free.size());
    // These are also counted as active: they have been recycled, but MoveFree has not moved them
    // yet.
    result.RecycledConnections =
        static_cast<int>(std::ranges::count_if(manager.active, &HttpConnectionBase::IsFree, &ConnectionPtr::operator*));
    result.RequestsInQueue = static_cast<int>(manager.queue.size());
  }
  if (has(StatisticsQuery::Cache)) {
    result.CacheEntityCount = ResponseCache::GetCacheEntityCount();
    result.CacheSize = ResponseCache::GetCacheSize();
  }
  if (has(StatisticsQuery::Cookies)) {
    const auto cookies = CookieJar::GetAll();
    result.CookieCount = static_cast<int>(cookies.size());
    for (const auto& cookie : cookies) result.CookieJarSize += cookie->EstimateSize();
  }
  return result;
}

ReentrantLock& HttpLibraryManager::Locker() { return TheManager().lock; }

std::shared_ptr<HttpConnectionBase> HttpLibraryManager::FindConnectionForRequest(const HttpRequest& request) {
  Manager& manager = TheManager();
  const std::lock_guard guard(manager.lock);
  for (const ConnectionPtr& connection : manager.active) {
    if (connection->CurrentRequest().get() == &request) return connection;
  }
  return nullptr;
}

bool HttpLibraryManager::RemoveFromQueue(const HttpRequest& request) {
  const std::lock_guard guard(Locker());
  // Neither changes the state of the request nor calls it back; both are left to the caller. The
  // result tells whether it was queued.
  return std::erase_if(TheManager().queue, [&](const Waiting& waiting) { return waiting.request.get() == &request; }) >
         0;
}

void HttpLibraryManager::Reset() {
  AbortAll(false);
  // Aborted connections leave `active` only through updates, and those with a worker may need
  // several.
  while (GetStatistics(StatisticsQuery::Connections).ActiveConnections > 0) {
    WaitAndUpdate(engine::TimeSpan::FromMilliseconds(1));
  }
  {
    const std::lock_guard guard(Locker());
    // The connections of the ended requests have moved here and would otherwise show up in the
    // next test's statistics.
    TheManager().free.clear();
  }
  ResponseCache::Reset();
  CookieJar::Reset();
  DigestStore::Reset();
  HttpUpdateDelegator::Reset();
  HttpSettings::Reset();
}

}  // namespace net
