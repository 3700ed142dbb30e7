using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Quests;

namespace Corvane.Game.Gangs.Boards;

/// <summary>
/// Tells what happens on the boards: a slate comes down when the player has another place, and small news tell of the others and of
/// a new week. Nothing of it disturbs a fight, a talk or a screen. Whoever looks at the boards themselves needs no slate.
/// </summary>
public sealed class RankNews : IDisposable
{
    private const string Slate = "ui/leaderboard/rank-change-overlay";

    /// <summary>From this evening on the gangs sit on one bench, and measure themselves otherwise; there are so many ways to tell it.</summary>
    private const string LastQuest = "M20";
    private const int Saturdays = 6;

    private const float Above = 300f, Move = 0.3f, Stay = 2f;

    private static readonly Wait s_pause = Wait.UnscaledSeconds(0.4f);

    private readonly Host _host;
    private readonly GameManager _game;
    private readonly ICombatModeService _fights;
    private readonly DialogueNotices _notices;
    private readonly UserInterface _interface;
    private readonly AudioManager _audio;
    private readonly List<(LeaderboardKind Board, int Before, int Now)> _changes = [];
    private readonly Routine _teller;

    public RankNews(Host host, GangLeaderboardServiceImpl gangs, LeaderboardServiceImpl fighters, WeeklyLeaderboardServiceImpl weeks, LivingLeaderboardService rivals,
        GameManager game, ICombatModeService fights, DialogueNotices talks, UserInterface screens, AudioManager audio, UIRegistry news, Save.SaveSystemManager saves, QuestManager quests)
    {
        (_host, _game, _fights, _notices, _interface, _audio) = (host, game, fights, talks, screens, audio);
        gangs.OnGangRankChanged += (before, now) =>
        {
            // A wiped board has taken everybody's place.
            if (!weeks.IsResetting)
            {
                Note(LeaderboardKind.Gang, before, now);
            }
        };
        fighters.OnRankChanged += (before, now) =>
        {
            // Whoever has just been met beat nobody.
            if (!fighters.HasGrown)
            {
                Note(LeaderboardKind.Individual, before, now);
            }
        };
        weeks.OnResetComplete += paid => news.ShowLeaderboardToast(paid > 0 ? host.Texts.Get("BOARD_WIPED_PAID", values: [paid]) : host.Texts.Get("BOARD_WIPED"));
        rivals.OnGangWarNews += (winner, loser, place) =>
        {
            // Their names say nothing to whoever has met none of them.
            if (quests.IsQuestCompleted(Wishes.OpenStreets))
            {
                string text = quests.IsQuestCompleted(LastQuest) ? $"BOARD_SATURDAY_{host.Chance.Whole(1, Saturdays + 1)}" : "BOARD_NEWS";
                news.ShowLeaderboardToast(host.Texts.Get(text, values: [winner.DisplayName, loser.DisplayName, place]), true);
            }
        };
        saves.OnReloadFromSave += _changes.Clear;
        _teller = host.Routines.Run(null, Tell());
    }

    public void Dispose() => _teller.Stop();

    /// <summary>What changes again before it is told is told once.</summary>
    private void Note(LeaderboardKind board, int before, int now)
    {
        int index = _changes.FindIndex(change => change.Board == board);
        if (index >= 0)
        {
            before = _changes[index].Before;
            _changes.RemoveAt(index);
        }

        if (before != now)
        {
            _changes.Add((board, before, now));
        }
    }

    private IEnumerator Tell()
    {
        while (true)
        {
            yield return s_pause;
            if (_changes.Count == 0)
            {
                continue;
            }

            if (_host.World.GetScene(Screens.Boards) != null)
            {
                _changes.Clear();
            }
            else if (!_game.IsLoading && !_game.IsInteractionLocked && !_fights.IsCombatModeEnabled && _notices.MayTellNews && _interface.TopScreen == null
                && _host.Assets.Get<Template>(Slate) is { } template)
            {
                (LeaderboardKind board, int before, int now) = _changes[0];
                _changes.RemoveAt(0);
                SceneObject slate = _host.World.Copy(template, active: true);
                _host.World.MoveToScene(slate, _host.World.Persistent);
                var frame = (Rectangle)slate.Transform.Find("Slate")!;
                Write(frame, "Frame/Board", _host.Texts.Get(board == LeaderboardKind.Gang ? "BOARD_GANGS" : "BOARD_FIGHTERS"));
                Write(frame, "Frame/Old", $"#{before}");
                Write(frame, "Frame/New", $"#{now}");
                System.Numerics.Vector2 place = frame.Offset, away = place + new System.Numerics.Vector2(0f, Above);
                frame.Offset = away;
                frame.SlideTo(place, Move);
                _audio.PlaySFX("ui_open");
                double end = _host.Time.RealNow + Move + Stay;
                yield return Wait.Until(() => _host.Time.RealNow > end || _interface.TopScreen != null);
                frame.SlideTo(away, Move);
                yield return Wait.UnscaledSeconds(Move);
                slate.Destroy();
            }
        }
    }

    private static void Write(Transform frame, string part, string text) => frame.Find(part)?.Object.Get<Label>()?.Text = text;
}
