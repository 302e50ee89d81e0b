// `vezado-services` itself, as a process.
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "host/HostFixture.h"
#include "services/PrivateHost.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace host {
namespace {

using namespace std::chrono_literals;
using services::ChildProcess;
using services::Texts;

// The two literals are joined at compile time, so the build has to define PROGRAM_FOLDER as a
// string literal.
constexpr char kProgram[] = PROGRAM_FOLDER "/vezado-services";

// Every process that a test starts with Command works on the same folder, so a second one finds
// what the first left behind. The loop is declared before device and api and therefore outlives
// both.
class ProgramTest : public testing::Test {
protected:
    // Port 0 lets the system pick a free port, which UrlOf then learns from the output. The
    // additions stand last, so a "--port" among them comes after the 0, and the test of a taken
    // port counts on the later one being used.
    Texts Command(const Texts& more = {}) const {
        Texts command{kProgram, "--data", folder.Path(), "--port", "0", "--until-input-ends"};
        command.insert(command.end(), more.begin(), more.end());
        return command;
    }
    // Call it once for a host, before anything else reads its output, as it takes the next line to
    // be the announcement. The prefix is cut off by its length without a comparison, and value()
    // throws when no line comes in time.
    static std::string UrlOf(ChildProcess& host) {
        return host.WaitForLine(20s).value().substr(strlen("listening on "));
    }
    // Replaces the Api of an earlier call, so a reference that was returned before must not be
    // used afterwards. Tests that go on with `api` mean the host that was named last.
    services::Api& ApiFor(const std::string& url) {
        device.settings.UseHost(url);
        return api.emplace(device);
    }

    async::Loop loop{{.virtualClock = true}};
    util::TemporaryFolder folder;
    services::Context device{services::ServicesSettings::Load("content/services.json")};
    std::optional<services::Api> api;
};

TEST_F(ProgramTest, KilledItHasAllThatItAcknowledgedAndGiftsReachItWhileItRuns) {
    ChildProcess first(Command());
    auto account = LogIn(ApiFor(UrlOf(first)), "ann@example.org");
    // Each save is awaited before the next is sent, so all twenty are acknowledged when the kill
    // comes.
    for (int i = 1; i <= 20; ++i) loop.Await(account->Storage_Save.Call("save", std::to_string(i)));
    // SIGKILL leaves the process no chance to write anything more, so whatever it acknowledged
    // must have been stored by then.
    kill(first.Id(), SIGKILL);
    EXPECT_EQ(first.Finish(), -1);

    ChildProcess second(Command());
    // There is no new login here: the identity comes from the account of the first host, so the
    // second one has to know it from the database.
    account = ApiFor(UrlOf(second)).CreateZelkAccount(services::Identity::CreateNew(*account));
    EXPECT_EQ(loop.Await(account->Storage_Load.Call("save", account->ID, false)).data, "20");

    // Runs as a process of its own on the folder that the second host is using at that moment.
    const auto gift = [&](const char* to, const char* loot = "VezadoMoney:5") {
        return ChildProcess({kProgram, "gift", "--data", folder.Path(), "--to", to, "--loot", loot, "--message", "Hi"})
            .Finish();
    };
    EXPECT_EQ(gift("ann@example.org"), 0);
    for (const char* nothing : {"Nonsense:5", "Power:Nonsense,1", "TowerXP:RoadSpikes,5", "InstaVezado:DartVezado,555"})
        EXPECT_EQ(gift("ann@example.org", nothing), 1) << nothing;
    EXPECT_EQ(gift("ann@example.org", "Power:RoadSpikes,1#InstaVezado:DartVezado,203"), 0);
    EXPECT_EQ(gift("nobody@example.org"), 1);
    // Of the seven gifts only the first and the one with two kinds of loot succeed, so two
    // messages show that the refused ones left nothing behind.
    EXPECT_EQ(loop.Await(account->PubSub_Read.Call("inbox")).messages.size(), 2u);

    kill(second.Id(), SIGTERM);
    EXPECT_EQ(second.WaitForLine(20s), std::nullopt);
    // Asked before Finish, since Finish also ends a host that is still running and would hide that
    // SIGTERM did nothing.
    EXPECT_TRUE(second.HasEnded());
    EXPECT_EQ(second.Finish(), 0);
}

TEST_F(ProgramTest, OnlyThePrivateHostBeginsAnewWhenItsDatabaseIsDamagedAndKeepsWhatItCanRead) {
    ChildProcess first(Command());
    const auto account = LogIn(ApiFor(UrlOf(first)), "ann@example.org");
    // Long enough to leave unbroken runs of x in the database file, which the search for 4000 of
    // them finds below.
    const std::string save(300'000, 'x');
    loop.Await(account->Storage_Save.Call("save", save));
    first.Finish();

    const std::string database = folder.PathOf("services.sqlite"), intact = util::ReadText(database);
    // The order matters, because the rounds share a folder. The first and the third do the same
    // damage at offset 0, but the third comes after a round in which the account was known. The
    // number in the name grows because the damaged files of earlier rounds stay.
    const struct {
        bool losesAll;
        const char* keptAs;
        bool knowsAccount;
    } cases[] = {{true, ".damaged", false}, {false, ".damaged-2", true}, {true, ".damaged-3", true}};  // by its copy
    for (const auto& [losesAll, keptAs, knowsAccount] : cases) {
        std::string damaged = intact;
        const std::size_t at = losesAll ? 0 : intact.find(std::string(4000, 'x'));
        // Puts 5000 bytes in the place of 5000, so the file keeps its size and what follows keeps
        // its offset.
        damaged.replace(at, 5000, 5000, '\xff');
        // The stream is a temporary, which closes the file at the end of this statement, before
        // the next process opens it.
        std::ofstream(database) << damaged;
        // The program by itself gives up, and must leave the file as it is: the comparison at the
        // end of the round expects exactly these bytes in the copy.
        EXPECT_EQ(ChildProcess(Command()).Finish(), 1);

        services::PrivateHost host(folder.Path(), std::nullopt, kProgram);
        const auto known = ApiFor(host.Url()).CreateZelkAccount(services::Identity::CreateNew(*account));
        const auto user = known->User_Current.Call();
        user.IgnoreErrors();
        // A refusal is a valid outcome here, so this waits for the call to settle instead of using
        // Await, which would throw.
        loop.RunUntil([&] { return !user.IsPending(); });
        EXPECT_EQ(user.IsResolved(), knowsAccount) << keptAs;
        LogIn(ApiFor(host.Url()), "ann@example.org");
        EXPECT_EQ(util::ReadText(database + keptAs), damaged);
    }
}

TEST_F(ProgramTest, WhoRunsItCanReplaceAForgottenPassword) {
    ChildProcess host(Command());
    const auto account = LogIn(ApiFor(UrlOf(host)), "ann@example.org");
    EXPECT_EQ(ChildProcess({kProgram, "password", "--data", folder.Path(), "--for", "cy@example.org"}).Finish(), 1);

    // The capital letter is on purpose: the address has to be found although the account was made
    // with "ann".
    ChildProcess reset({kProgram, "password", "--data", folder.Path(), "--for", "Ann@example.org"});
    const std::string password = reset.WaitForLine(20s).value();
    // The reset also ends the session that was open before, in a host that kept running meanwhile.
    EXPECT_THROW(loop.Await(account->User_Current.Call()), services::InvalidRequestError);
    EXPECT_EQ(loop.Await(api->User_LoginZelk.Call("ann@example.org", password)).user.txapiID, account->ID);
    reset.Finish();
    host.Finish();
}

TEST_F(ProgramTest, BadArgumentsAndATakenPortEndItAtOnce) {
    // Misuse of the arguments gives 2, while a port that is already taken gives 1 below.
    for (const Texts& bad : {Texts{"--port", "70000"}, Texts{"--date", "soon"}, Texts{"--relay-address", "localhost:1"},
                             Texts{"--tls-key", "key"}, Texts{"extra"}})
        EXPECT_EQ(ChildProcess(Command(bad)).Finish(), 2) << bad[0];
    ChildProcess first(Command());
    const std::string url = UrlOf(first);
    EXPECT_EQ(ChildProcess(Command({"--port", url.substr(url.rfind(':') + 1)})).Finish(), 1);
    first.Finish();
}

TEST_F(ProgramTest, ItSpeaksTlsAndTheGameTrustsNoCertificateThatNobodyVouchesFor) {
    const std::string certificate = folder.PathOf("certificate"), key = folder.PathOf("key");
    // Makes a certificate that is signed by its own key. The key is left unencrypted, as nobody is
    // there to type a passphrase.
    ASSERT_EQ(ChildProcess({"openssl", "req", "-x509", "-newkey", "ed25519", "-noenc", "-subj", "/CN=host", "-addext",
                            "subjectAltName=IP:127.0.0.1", "-out", certificate, "-keyout", key})
                  .Finish(),
              0);
    ChildProcess host(Command({"--tls-cert", certificate, "--tls-key", key}));
    const std::string url = UrlOf(host);
    EXPECT_THAT([&] { loop.Await(ApiFor(url).Utils_GetTime.Call()); },
                testing::ThrowsMessage<services::NetworkError>(testing::HasSubstr("certificate")));

    // The counterpart: a client that is told to trust this very certificate gets an answer, so the
    // failure above came from the missing trust and not from broken TLS.
    ChildProcess trusting({"openssl", "s_client", "-quiet", "-verify_quiet", "-verify_return_error", "-CAfile",
                           certificate, "-connect", url.substr(strlen("https://"))});
    // The last "\r" and the line end that WriteLine adds make the empty line that closes the head.
    trusting.WriteLine("GET /sdk/index.html HTTP/1.1\r\nConnection: close\r\n\r");
    EXPECT_EQ(trusting.WaitForLine(20s), "HTTP/1.1 200 OK\r");
    host.Finish();
}

TEST_F(ProgramTest, ThePrivateHostKeepsTheGamesDateAndEndsWithAGameThatIsKilled) {
    int channel[2];
    ASSERT_EQ(pipe(channel), 0);
    // The child plays the game. It is killed while it sleeps, so the destructor of its PrivateHost
    // never runs and the host has to notice the end by itself.
    const pid_t game = fork();
    if (game == 0) {
        services::PrivateHost host(folder.PathOf("host"), kNewYear2030, kProgram);
        if (write(channel[1], host.Url().data(), host.Url().size()) > 0) sleep(60);
        _exit(1);
    }
    // With this end closed here, read returns 0 if the child dies before it has written, instead
    // of waiting for ever.
    close(channel[1]);
    char url[100] = "";
    ASSERT_GT(read(channel[0], url, sizeof url - 1), 0);
    close(channel[0]);
    EXPECT_NEAR(loop.Await(ApiFor(url).Utils_GetTime.Call()), kNewYear2030, kMinute);

    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    const auto isGone = [&] {
        const auto time = api->Utils_GetTime.Call();
        loop.RunUntil([&] { return !time.IsPending(); });
        // SQLite removes the -wal file when the last connection closes properly, so its absence
        // shows that the host shut its database and was not merely cut off.
        return time.Error() != nullptr && !std::filesystem::exists(folder.PathOf("host/services.sqlite-wal"));
    };
    // The host was started by the killed process and is no child of this one, so waitpid cannot
    // wait for it. A thousand pauses of 10 ms give it at least ten seconds.
    for (int tries = 0; tries < 1000 && !isGone(); ++tries) usleep(10'000);
    EXPECT_TRUE(isGone());
}

}  // namespace
}  // namespace host
