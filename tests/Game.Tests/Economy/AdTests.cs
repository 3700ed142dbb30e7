/*
 * Checks when AdsManager shows an ad, whom it rewards and how the game pauses meanwhile. The test
 * class plays the ad network itself: AdsManager asks it through IAdNetwork, _loaded decides what
 * is ready, and the callbacks handed over are kept. A test then calls _coming to end a loading and
 * _shown to close an ad, so nothing happens before the test wants it. xUnit makes a new instance
 * for each case, so folder, kinds and callbacks start fresh.
 */
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Talk;
using Corvane.Game.Tests.Save;
using Corvane.Play;

namespace Corvane.Game.Tests.Economy;

public sealed class AdTests : IDisposable, IAdNetwork
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-ads-").FullName;
    private readonly HashSet<AdKind> _loaded = [];
    /// <summary>
    /// These hold the latest callbacks. _shown is not set back to null when an ad closes, so
    /// Assert.Null(_shown) can hold only before the first ad of a test.
    /// </summary>
    private Action<bool>? _coming, _shown;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Without_a_network_every_reward_is_given_and_nothing_counts_as_paid_for()
    {
        using var game = new SavingGame(_folder);
        AdsManager ads = Ads(game);
        var rewards = new List<bool>();
        ads.ShowRewardedAd(rewards.Add);
        ads.LoadAndShowAd();
        Assert.Equal([true], rewards);
        // AdsDisabled comes from the missing network and AreRemoved from a purchase; the save
        // below must not confuse the two.
        Assert.True(ads is { AdsDisabled: true, IsRewardedReady: true, AreRemoved: false });
        game.StartNew(1);
        Assert.True(game.Save(1).IsSaved);
        Assert.False(game.Record.Profile.adsRemoved);
    }

    [Theory]
    [InlineData(3.9, true)]
    [InlineData(4.1, false)]
    public void One_that_comes_too_late_waits_for_the_next_occasion(double seconds, bool isShown)
    {
        using var game = new SavingGame(_folder);
        Ads(game).Network = this;
        Ads(game).LoadAndShowAd();
        game.Host.Frame(0.01);
        // Small frames pass game time without real waiting. 3.9 and 4.1 seconds enclose the limit
        // after which a loaded ad no longer breaks in.
        for (double passed = 0.0; passed < seconds; passed += 0.05)
        {
            game.Host.Frame(0.05);
        }

        _loaded.Add(AdKind.Interstitial);
        _coming!(true);
        Assert.Equal((isShown, isShown ? 0f : 1f), (_shown != null, game.Host.Time.Scale));
        // This matters for the late case: the ad is loaded by now, so the next occasion shows it
        // at once.
        Ads(game).LoadAndShowAd();
        Assert.NotNull(_shown);
    }

    [Fact]
    public void The_game_stands_still_meanwhile_and_goes_on_whatever_comes_of_it()
    {
        using var game = new SavingGame(_folder);
        AdsManager ads = Ads(game);
        ads.Network = this;
        var rewards = new List<bool>();
        ads.ShowRewardedAd(rewards.Add);
        _loaded.Add(AdKind.Rewarded);
        ads.ShowRewardedAd(rewards.Add);
        Assert.Equal((0f, true), (game.Host.Time.Scale, game.Host.Sound.Mixer.IsPaused));
        // An ad is open, so this request is refused with false right away. Together with the first
        // request, when nothing was loaded, that gives the two false answers before the true one
        // from closing.
        ads.ShowRewardedAd(rewards.Add);
        _shown!(true);
        Assert.Equal([false, false, true], rewards);
        Assert.Equal((1f, false), (game.Host.Time.Scale, game.Host.Sound.Mixer.IsPaused));

        // Whoever pays to see none is out of the one that is on the screen.
        ads.ShowRewardedAd(rewards.Add);
        ads.ApplyRemoveAdsEntitlement(true);
        // The network reports the close too late: the removed ad has already counted as false, and
        // no second answer may follow. The next request gets its true without an ad, which makes
        // five answers in all.
        _shown(true);
        ads.ShowRewardedAd(rewards.Add);
        Assert.Equal([false, false, true, false, true], rewards);
        Assert.Equal(1f, game.Host.Time.Scale);
        game.StartNew(1);
        Assert.True(game.Save(1).IsSaved);
        Assert.True(game.Record.Profile.adsRemoved);
    }

    [Fact]
    public void Where_there_is_a_network_half_of_a_mark_is_for_whoever_watches()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Service<AdsManager>().Network = this;
        _loaded.Add(AdKind.Rewarded);
        game.Service<Screens>().Open(Screens.Exam);
        game.Until(() => game.Host.World.Find<SchoolExamController>() is { } sheet && sheet.answerButtons[0].Interactable);
        SchoolExamController exam = game.The<SchoolExamController>();
        exam.Answer(ExamQuestion.ReadAll(game.Service<Talks>()).First(question => question.Question.Texts[0].Text == exam.questionText!.Text).Right);
        game.Until(() => exam.resultPanel!.ActiveSelf);
        // Integer division drops an odd coin, so the doubled sum is expected as twice the half: 15
        // would give 7 and then 14.
        int half = exam.rewardSS.gold / 2;
        Assert.Equal((half, true), (game.Service<MoneyManager>().Gold, exam.doubleButton!.Object.IsActive));
        game.Click(exam, "Page/Result/Double");
        _shown!(true);
        Assert.Equal((2 * half, false), (game.Service<MoneyManager>().Gold, exam.doubleButton.Object.IsActive));
    }

    [Fact]
    public void Only_the_way_to_chosen_places_is_interrupted()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Service<AdsManager>().Network = this;
        _loaded.Add(AdKind.Interstitial);
        SceneSO house = game.Host.Assets.Get<SceneSO>("House")!;
        game.Registry.SwitchScene(house, 0, false, false, null);
        game.Until(() => !game.Registry.IsLoading);
        Assert.Null(_shown);
        game.Registry.adsScenes.Add(house);
        // With true as the third argument even a listed scene brings no ad. Both checks for null
        // must come before the switch that shows one.
        game.Registry.SwitchScene(house, 0, true, false, null);
        game.Until(() => !game.Registry.IsLoading);
        Assert.Null(_shown);
        game.Registry.SwitchScene(house, 0, false, false, null);
        Assert.NotNull(_shown);
    }

    bool IAdNetwork.IsLoaded(AdKind kind) => _loaded.Contains(kind);

    void IAdNetwork.Load(AdKind kind, Action<bool> ended) => _coming = ended;

    void IAdNetwork.Show(AdKind kind, Action<bool> closed) => _shown = closed;

    /// <summary>
    /// Tests resolve this repeatedly and rely on getting the same object, since Network is set on
    /// it just once.
    /// </summary>
    private static AdsManager Ads(SavingGame game) => game.Host.Services.Resolve<AdsManager>()!;
}
