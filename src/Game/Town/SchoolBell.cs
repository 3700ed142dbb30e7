using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Town;

/// <summary>Since somebody has found its tongue, the school's bell rings at every change of the day, for the whole town.</summary>
public sealed class SchoolBell : Component
{
    /// <summary>So near it is heard however far away one is, and so far lie only rooms.</summary>
    private const float Heard = 22f, Town = 600f;

    public string questId = "";
    public string near = "";
    public string sound = "SchoolBell";

    [Inject] private TimeRegistry _time = null!;
    [Inject] private QuestRegistry _quests = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private IPlayerService _player = null!;
    [Inject] private IAudioService _audio = null!;

    protected override void OnWake() => _time.OnTimeOfDayChanged += Ring;

    protected override void OnDestroy() => _time.OnTimeOfDayChanged -= Ring;

    private void Ring(TimeOfDay period)
    {
        if (!_quests.IsQuestCompleted(questId) || _player.PlayerTransform is not { } player || _places.Find(near) is not { } school)
        {
            return;
        }

        Vector3 way = school.Position - player.Position;
        if (way.Length() < Town)
        {
            _audio.PlaySFXAtPosition(sound, player.Position + Maths.Normalize(way) * MathF.Min(Heard, way.Length()));
        }
    }
}
