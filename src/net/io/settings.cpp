/*
 * Keeps the process-wide defaults that need more than a plain atomic value. Objects and callbacks
 * live in one Shared structure behind a mutex, and the accessors go through Get and Set, which
 * hold the lock just long enough to copy or swap. Callers therefore work on their own copy, and
 * code supplied by the application is not run under the lock. Reset swaps in a fresh Shared to
 * restore the defaults.
 */
#include "net/io/settings.h"

#include <cerrno>
#include <mutex>

#include "engine/base/errors.h"
#include "engine/base/files.h"

namespace net {
namespace {

constexpr std::uint8_t DefaultMaxConnectionsPerServer = 4;

struct Shared {
  std::shared_ptr<Proxy> defaultProxy;
  std::shared_ptr<CertificateVerifier> defaultRequestCertificateVerifier;
  HttpSettings::CertificateValidator defaultCertificateValidator;
  std::shared_ptr<ClientCredentialsProvider> defaultClientCredentialsProvider;
  std::shared_ptr<FileSystemService> fileSystem = std::make_shared<LocalFileSystemService>();
  std::shared_ptr<LibraryLogger> logger = std::make_shared<HttpLibraryLogger>();
  std::function<std::string()> rootCacheFolderProvider;
};

// The lock guards shared alone. The registry is handed out by reference without it.
struct State {
  std::mutex lock;
  Shared shared;
  FrameUpdateRegistry frameUpdateRegistry;
};

// Never destroyed: connection threads outlive main.
State& TheState() {
  static auto* state = new State;
  return *state;
}

// Returns a copy made under the lock. With a shared_ptr, the caller's object stays alive even if
// another thread replaces the setting right afterwards.
template <class T>
T Get(T Shared::* member) {
  const std::lock_guard guard(TheState().lock);
  return TheState().shared.*member;
}

// The parameter outlives the guard, so a destructor of the old value that calls back into
// HttpSettings does not deadlock on this non-recursive mutex.
template <class T>
void Set(T Shared::* member, T value) {
  const std::lock_guard guard(TheState().lock);
  std::swap(TheState().shared.*member, value);  // the old value is destroyed after unlocking
}

// Atomic and outside State, so reading it takes no lock.
std::atomic<std::uint8_t> maxConnectionsPerServer = DefaultMaxConnectionsPerServer;

}  // namespace

std::uint8_t HttpSettings::MaxConnectionsPerServer() { return maxConnectionsPerServer; }

void HttpSettings::SetMaxConnectionsPerServer(std::uint8_t count) {
  // Checked before storing, so a rejected call leaves the previous limit in place.
  if (count == 0) throw engine::OutOfRangeError("at least one connection to each server is needed");
  maxConnectionsPerServer = count;
}

std::shared_ptr<Proxy> HttpSettings::DefaultProxy() { return Get(&Shared::defaultProxy); }
void HttpSettings::SetDefaultProxy(std::shared_ptr<Proxy> proxy) { Set(&Shared::defaultProxy, std::move(proxy)); }

std::shared_ptr<CertificateVerifier> HttpSettings::DefaultRequestCertificateVerifier() {
  return Get(&Shared::defaultRequestCertificateVerifier);
}
void HttpSettings::SetDefaultRequestCertificateVerifier(std::shared_ptr<CertificateVerifier> verifier) {
  Set(&Shared::defaultRequestCertificateVerifier, std::move(verifier));
}

HttpSettings::CertificateValidator HttpSettings::DefaultCertificateValidator() {
  return Get(&Shared::defaultCertificateValidator);
}
void HttpSettings::SetDefaultCertificateValidator(CertificateValidator validator) {
  Set(&Shared::defaultCertificateValidator, std::move(validator));
}

std::shared_ptr<ClientCredentialsProvider> HttpSettings::DefaultClientCredentialsProvider() {
  return Get(&Shared::defaultClientCredentialsProvider);
}
void HttpSettings::SetDefaultClientCredentialsProvider(std::shared_ptr<ClientCredentialsProvider> provider) {
  Set(&Shared::defaultClientCredentialsProvider, std::move(provider));
}

std::shared_ptr<FileSystemService> HttpSettings::FileSystem() { return Get(&Shared::fileSystem); }
void HttpSettings::SetFileSystem(std::shared_ptr<FileSystemService> fileSystem) {
  Set(&Shared::fileSystem, std::move(fileSystem));
}

std::string HttpSettings::GetRootCacheFolder() {
  try {
    // An empty function tests as false and leads to the default folder. The provider runs on a
    // copy, after unlocking, so it may use HttpSettings itself.
    if (const auto provider = Get(&Shared::rootCacheFolderProvider)) return provider();
  } catch (const std::exception&) {
    GetLogger()->Exception("HttpSettings", "the provider of the cache folder failed", std::current_exception());
  }
  return engine::Files::UserFolder(program_invocation_short_name);
}
void HttpSettings::SetRootCacheFolderProvider(std::function<std::string()> provider) {
  Set(&Shared::rootCacheFolderProvider, std::move(provider));
}

// Does not use Get, because a null logger is replaced here. Creating and storing the silent one
// under a single lock gives concurrent callers the same object.
std::shared_ptr<LibraryLogger> HttpSettings::GetLogger() {
  const std::lock_guard guard(TheState().lock);
  auto& logger = TheState().shared.logger;
  if (!logger) {
    logger = std::make_shared<HttpLibraryLogger>();
    logger->SetLevel(LogLevel::None);
  }
  return logger;
}
void HttpSettings::SetLogger(std::shared_ptr<LibraryLogger> logger) { Set(&Shared::logger, std::move(logger)); }

// The reference stays valid until the process ends, because the state is never destroyed.
FrameUpdateRegistry& HttpSettings::GetFrameUpdateRegistry() { return TheState().frameUpdateRegistry; }

void HttpSettings::Reset() {
  maxConnectionsPerServer = DefaultMaxConnectionsPerServer;
  KeepAliveByDefault.Reset();
  CachingDisabledByDefault.Reset();
  UseTlsLibraryByDefault.Reset();
  MinimizeTcpLatencyByDefault.Reset();
  ConnectTimeout.Reset();
  RequestTimeout.Reset();
  MaxConnectionIdleTime.Reset();
  CookiesEnabled.Reset();
  CookieJarSizeLimit.Reset();
  PrivateBrowsing.Reset();
  SendBufferSize.Reset();
  ReceiveBufferSize.Reset();
  IsQuitting.Reset();

  // Declared before the guard, so the default objects are created before locking, and the old
  // ones, which the swap moves in here, are destroyed after unlocking.
  Shared fresh;
  const std::lock_guard guard(TheState().lock);
  std::swap(TheState().shared, fresh);
}

}  // namespace net
