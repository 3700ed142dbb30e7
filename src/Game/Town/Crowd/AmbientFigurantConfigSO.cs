using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

/// <summary>
/// How the people in the streets behave, how many they are, and who they are. Times are seconds, lengths metres.
/// The numbers that count are in <c>content/town/crowd.json</c>.
/// </summary>
public sealed class AmbientFigurantConfigSO : Asset
{
    /// <summary>How many are out at once by day, walkers and resting ones together, and how many at night.</summary>
    public int maxActiveFigurants = 30;
    public int maxActiveAtNight = 12;

    /// <summary>How many of them stay at home while it pours.</summary>
    public float shareStayingDry = 0.5f;

    /// <summary>How many of them may rest on benches, chat or look into shops; the others walk.</summary>
    public float restingShare = 0.45f;

    /// <summary>How many of them may keep shops: part of those who rest.</summary>
    public float shopkeeperShare = 0.27f;

    /// <summary>How often a walker thinks of a rest, how likely he takes one, and how far he goes for it.</summary>
    public float behaviorCheckInterval = 2f;
    public float behaviorAttachChance = 0.25f;
    public float anchorSearchRadius = 6f;

    public float idleDurationMin = 3f;
    public float idleDurationMax = 6f;

    /// <summary>How long somebody sits down before he just sits.</summary>
    public float sitEnterBlendDuration = 1f;

    public float sitDurationMin = 15f;
    public float sitDurationMax = 30f;
    public float chatDurationMin = 20f;
    public float chatDurationMax = 40f;

    /// <summary>How long somebody waits for company.</summary>
    public float chatPairWindow = 10f;

    public float shopDurationMin = 10f;
    public float shopDurationMax = 20f;
    public float chatTurnDurationMin = 4f;
    public float chatTurnDurationMax = 8f;

    /// <summary>Nobody appears nearer to the player.</summary>
    public float figurantMinSpawnDistance = 12f;

    /// <summary>Nobody appears farther away: the few there are would be lost in the distance.</summary>
    public float figurantMaxSpawnDistance = 38f;

    /// <summary>So far away somebody may come into the open street, if he takes his time; needed before a player on the move.</summary>
    public float openSpawnDistance = 40f;
    public float secondsToAppear = 1.5f;

    /// <summary>From here on walkers who are out of view go home.</summary>
    public float figurantCullDistance = 60f;

    /// <summary>Farther away people walk only where no house hides them.</summary>
    public float nearbyDistance = 15f;

    /// <summary>The share of the first comers who stand where the player looks when he arrives, and between which distances; the others stand farther off.</summary>
    public float shareInView = 0.55f;
    public float nearestOnArrival = 6f;
    public float farthestOnArrival = 25f;

    /// <summary>How many of those who come do it ahead of the player.</summary>
    public float aheadShare = 0.75f;

    /// <summary>Whoever rests so far behind a player who walks on is needed elsewhere.</summary>
    public float pinnedLeftBehind = 9f;

    /// <summary>How many walkers bring a friend, and how many of those bring two.</summary>
    public float companyShare = 0.6f;
    public float threesShare = 0.3f;

    public float pinnedRevealRadius = 45f;
    public float pinnedHideRadius = 55f;
    public float maxSpawnsPerSecond = 4f;

    /// <summary>Whoever is farther away than the first moves only so many times a second.</summary>
    public float farAnimationDistance = 32f;
    public float lod2AnimationFramesPerSecond = 15f;

    public float navMeshSampleRadius = 2f;
    public float navMeshFloorTolerance = 1.5f;
    public float pathLaneHalfWidth = 0.5f;
    public float walkerSpawnSeparation = 1.2f;
    public float minWalkSpeed = 1.1f;
    public float maxWalkSpeed = 1.6f;

    /// <summary>Degrees a second while turning round on the spot.</summary>
    public float rotationSpeed = 150f;

    public string idleAnimationName = "Idle";
    public string scaredAnimationName = "Scared";
    public string filmingAnimationName = "Filming";

    /// <summary>Standing and walking in one, so that feet keep to the ground at any speed.</summary>
    public Mixer? walk;

    /// <summary>The speed at which <see cref="walk"/> is at 1.</summary>
    public float walkFullSpeed = 1.2245f;

    /// <summary>The same for old people.</summary>
    public Mixer? oldWalk;
    public float oldWalkFullSpeed = 0.41f;

    /// <summary>How many children play in the streets at once, and how often somebody who comes is one of them, until that many are out.</summary>
    public int mostChildren = 8;
    public float childrenShare = 0.4f;

    public List<ClipPlayerClipEntry> clipPlayerClips = [];
    public List<FigurantVariant> figurantTemplateVariants = [];

    /// <summary>Those whom one meets in one part of the town whenever they are out; nobody else's place is taken by them.</summary>
    public List<FigurantVariant> regulars = [];

    private Dictionary<string, MotionClip>? _clips;

    public int MostAt(TimeOfDay period) => period == TimeOfDay.Night ? maxActiveAtNight : maxActiveFigurants;

    public MotionClip? GetClipPlayerClip(string name)
    {
        if (_clips == null)
        {
            _clips = [];
            foreach (ClipPlayerClipEntry entry in clipPlayerClips)
            {
                if (entry.name.Length > 0 && entry.clip != null)
                {
                    _clips[entry.name] = entry.clip;
                }
            }
        }

        return _clips.GetValueOrDefault(name);
    }
}
