using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// In one quest the whole town is dark but for the light round one place. After a certain step the lamps come back, each
/// a few steps before the player on his way; when the quest is over, all the rest.
/// </summary>
public sealed class LampsComingBack : Component
{
    /// <summary>Metres between two lamps, and how far before him the next one goes on.</summary>
    private const float Step = 9f, Ahead = 14f, SecondsBetweenLooks = 0.2f;

    /// <summary>How fast the rest of the town comes back, in metres a second, and how far it reaches.</summary>
    private const float Spread = 45f, Town = 600f;

    private const float LampHeight = 5f;

    /// <summary>How soon people find their candles, in shares of the town a second.</summary>
    private const float CandleRate = 0.25f;

    public string questId = "";

    /// <summary>The step with which the first lamps come back.</summary>
    public string objectiveId = "";

    /// <summary>The place that still has light until then, and how far it reaches.</summary>
    public string lit = "";
    public float reach = 12f;

    /// <summary>The place from which the lamps come back.</summary>
    public string from = "";

    private double _next;
    private float _back;
    private bool _isDark;

    [Inject] private TownLamps _lamps = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private AudioManager _audio = null!;

    protected override void OnWake() => _saves.OnReloadFromSave += Forget;

    protected override void OnDestroy() => _saves.OnReloadFromSave -= Forget;

    protected override void OnFrame()
    {
        if (Time.Now < _next)
        {
            return;
        }

        _next = Time.Now + SecondsBetweenLooks;
        if (World.Find<LampsOut>(true) is { } scene)
        {
            // A scene lets them go out before one's eyes. Until then all of them burn.
            (_lamps.LitCircle, _lamps.IsBlackout) = scene.Object.IsActive ? (_lamps.LitCircle, _lamps.IsBlackout) : (TownLamps.Everywhere, false);
            return;
        }

        bool isActive = _quests.IsQuestActive(questId);
        _isDark |= _lamps.IsBlackout;
        if ((!isActive && !_isDark) || _places.Find(from) is not { } source || _places.Find(lit) is not { } last)
        {
            return;
        }

        _isDark = true;
        _lamps.Candles = Maths.MoveToward(_lamps.Candles, 1f, CandleRate * SecondsBetweenLooks);
        _lamps.IsBlackout = false;
        if (!isActive)
        {
            _back += Spread * SecondsBetweenLooks;
            _isDark = _back < Town;
        }
        else if (_quests.GetQuest(questId)?.GetObjective(objectiveId) is not { isCompleted: true })
        {
            _lamps.LitCircle = new Vector3(last.Position.X, last.Position.Z, reach);
            _lamps.IsBlackout = true;
            return;
        }
        else if (_players.PlayerTransform is { } player)
        {
            // Rooms lie far outside the town.
            Vector3 way = Maths.Level(player.Position - source.Position);
            float next = MathF.Ceiling((way.Length() + Ahead) / Step) * Step;
            if (next > _back && next < Town)
            {
                _back = next;
                _audio.PlaySFXAtPosition("LampOn", player.Position + Maths.Normalize(way) * Ahead + Vector3.UnitY * LampHeight);
            }
        }

        _lamps.Candles = _isDark ? _lamps.Candles : 0f;
        _lamps.LitCircle = _isDark ? new Vector3(source.Position.X, source.Position.Z, _back) : TownLamps.Everywhere;
    }

    private void Forget()
    {
        (_back, _isDark, _lamps.IsBlackout, _lamps.Candles) = (0f, false, false, 0f);
        _lamps.LitCircle = TownLamps.Everywhere;
    }
}
