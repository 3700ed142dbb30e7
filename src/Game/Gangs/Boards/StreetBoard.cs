using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Social;

namespace Corvane.Game.Gangs.Boards;

/// <summary>
/// The blackboard in the street, with a strip for each gang. When the player's has another place, whoever keeps the board wipes
/// and writes it as soon as the player comes by, and looks round at him.
/// </summary>
public sealed class StreetBoard : Component
{
    /// <summary>Metres from the ground to the first place, and from one to the next.</summary>
    private const float First = 1.757f, Step = 0.086f, BeforeBoard = -0.017f, Aside = 0.07f;

    private const float Near = 14f, UntilWiped = 1.7f, UntilWritten = 1.4f, LooksRound = 3f, Settling = 0.6f;

    /// <summary>How fast the keeper steps before the board and back, how fast he turns, and how much room he needs there.</summary>
    private const float Pace = 1.1f, Turning = 420f, Room = 0.8f;

    private static readonly Wait s_pause = Wait.Seconds(0.5f);

    /// <summary>Its children have the names of the gangs' factions.</summary>
    public Transform? strips;

    /// <summary>Who keeps the board.</summary>
    public ClipPlayer? keeper;

    /// <summary>Where he wipes and writes, from the board's middle. Otherwise he stands where he was put and hides no line.</summary>
    public Vector3 writesAt;

    [Inject] private GangPointsServiceImpl _points = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Spectacle _spectacle = null!;
    [Inject] private Company _waiting = null!;

    private (Vector3 Position, float Yaw) _home;
    private Waiter? _waiter;
    private bool _isKeeping;

    private SaveModule_Gangs? Record => _saves.GetSaveData()?.Gangs;

    protected override void OnEnable()
    {
        _points.Changed += Write;
        _saves.OnReloadFromSave += CatchUp;
        if (keeper != null)
        {
            _home = (keeper.Transform.Position, keeper.Transform.Yaw);
        }

        CatchUp();
        Run(Keep());
    }

    protected override void OnDisable()
    {
        _points.Changed -= Write;
        _saves.OnReloadFromSave -= CatchUp;
        _spectacle.Now = null;
        _isKeeping = false;
        _waiter?.Stop();
        if (keeper is { IsDestroyed: false })
        {
            keeper.Transform.Place(_home.Position, Maths.Turn(_home.Yaw));
        }
    }

    /// <summary>As long as nothing is to be written he waits as everybody does.</summary>
    protected override void OnFrame()
    {
        if (_isKeeping || keeper == null)
        {
            _waiter?.Stop();
            return;
        }

        _waiter ??= new Waiter(Host, _waiting, keeper);
        if (_waiter.Wait())
        {
            keeper.Play(_waiter.Clip!, Settling);
        }
    }

    /// <summary>Whoever was away for long finds all but the last place written already.</summary>
    private void CatchUp()
    {
        if (Record is { writtenGangRank: > 0 } record)
        {
            record.writtenGangRank = Math.Clamp(record.writtenGangRank, _gangBoard.PlayerRank - 1, _gangBoard.PlayerRank + 1);
        }

        Write();
    }

    /// <summary>The others are written where they are, the player's gang where it was when he last came by.</summary>
    private void Write()
    {
        IReadOnlyList<GangRank> table = _gangBoard.GetGangLeaderboard();
        int written = Record is { writtenGangRank: > 0 } record ? Math.Min(record.writtenGangRank, table.Count) : _gangBoard.PlayerRank;
        int place = 1;
        foreach (GangRank row in table)
        {
            if (!row.IsPlayerGang)
            {
                place += place == written ? 1 : 0;
                Put(row.Gang, place++);
            }
        }

        Put(GangFactionMap.Own, written);
    }

    private void Put(Gang gang, int place)
    {
        if (strips?.Find(gang.Faction.ToString()) is { } strip)
        {
            strip.LocalPosition = new Vector3(Aside, First - Step * (place - 1), BeforeBoard);
        }
    }

    private IEnumerator Keep()
    {
        while (true)
        {
            yield return s_pause;
            if (Record is not { } record || _game.IsLoading || record.writtenGangRank == _gangBoard.PlayerRank)
            {
                continue;
            }

            if (record.writtenGangRank == 0)
            {
                record.writtenGangRank = _gangBoard.PlayerRank;
            }
            else if (keeper != null && _players.PlayerTransform is { } player && Vector3.Distance(player.Position, Transform.Position) < Near
                && Vector3.Distance(player.Position, Transform.PointToWorld(writesAt)) > Room && !_fights.IsCombatModeEnabled && !_game.IsInteractionLocked)
            {
                Attention? eyes = keeper.Get<Attention>();
                _isKeeping = true;
                _spectacle.Now = keeper.Transform;
                yield return GoTo(keeper, Transform.PointToWorld(writesAt), Transform.Yaw);
                Play("board_wipe");
                yield return Wait.Seconds(UntilWiped);
                strips?.Find(GangFactionMap.Own.Faction.ToString())?.Object.SetActive(false);
                Play("board_write");
                yield return Wait.Seconds(UntilWritten);
                record.writtenGangRank = _gangBoard.PlayerRank;
                Write();
                strips?.Find(GangFactionMap.Own.Faction.ToString())?.Object.SetActive(true);
                yield return Wait.Seconds(1f);
                yield return GoTo(keeper, _home.Position, _home.Yaw);
                eyes?.Partner = player;
                yield return Wait.Seconds(LooksRound);
                eyes?.Partner = null;
                _spectacle.Now = null;
                _isKeeping = false;
            }
        }
    }

    /// <summary>Walks over and then looks that way.</summary>
    private IEnumerator GoTo(ClipPlayer who, Vector3 place, float yaw)
    {
        Play("walk");
        Transform body = who.Transform;
        float way = Maths.Yaw(place - body.Position);
        while (body.Position != place)
        {
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, way, Turning * Time.FrameTime);
            body.Position = Maths.MoveToward(body.Position, place, Pace * Time.FrameTime);
            yield return null;
        }

        Play("idle");
        while (MathF.Abs(Maths.DeltaAngle(body.Yaw, yaw)) > 0.5f)
        {
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, yaw, Turning * Time.FrameTime);
            yield return null;
        }
    }

    private void Play(string clip) => keeper?.Play(Host.Animation.ClipOf(clip), fromStart: true);
}
