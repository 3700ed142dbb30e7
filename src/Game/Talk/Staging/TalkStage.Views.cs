using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Player;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <content>Places that were chosen by hand: of single pictures, and of what is built for one talk.</content>
public sealed partial class TalkStage
{
    /// <summary>A view of this name takes the place of the widest picture. Those whose names begin with it show the set too.</summary>
    private const string Widest = "wide";

    /// <summary>A view that glides for longer than this belongs to several lines. Without words it is seen for so long.</summary>
    private const float LongGlide = 7f, LongSilence = 4f;

    /// <summary>From this cosine between his look and the way to the lens on, it isn't behind him.</summary>
    private const float BehindHim = -0.35f;

    /// <summary>Whose face is seen anyway would stare into the lens.</summary>
    private const float FullFace = 0.8f;

    /// <summary>Who has left before the talk is over.</summary>
    private readonly List<StageActor> _gone = [];

    private TalkScript? _talk;
    private TalkView? _view;
    private StageSet? _set;
    private SceneObject? _brought, _afar;
    private float _viewFoot, _viewed;

    /// <summary>How far the lens looks beside the middle of a view that was chosen by hand.</summary>
    private Quaternion _aim = Quaternion.Identity;

    /// <summary>The height at which the set was built: meanwhile the player may be taken elsewhere.</summary>
    private float _builtAt;

    /// <summary>Whether those who talk are in the picture, and not only what they see.</summary>
    private bool _viewShowsSet;

    /// <summary>Whoever has gone, with commas between, isn't seen again in this talk.</summary>
    [Callable]
    public void Leave(string people) => _gone.AddRange(_actors.FindAll(actor => people.Split(',').Contains(actor.Person)));

    private bool TakeView(string name)
    {
        // Where its own place can't be built, its views would look out on nothing.
        _view = LacksSet ? null : _talk?.Views.GetValueOrDefault(name);
        if (Screen is { } screen)
        {
            screen.SilentTime = _view is { Seconds: > 0f } timed ? timed.Seconds > LongGlide ? LongSilence : timed.Seconds : null;
        }

        _viewShowsSet = _view == null || name.StartsWith(Widest, StringComparison.Ordinal);
        ShowSet(_viewShowsSet);
        if (_view is { Without.Length: > 0 } left)
        {
            Leave(left.Without);
        }

        _gone.ForEach(static actor => actor.Hide(true));
        if (_view == null)
        {
            return false;
        }

        ComeNearer(false);
        _hasSeenPlace |= name.StartsWith(Widest, StringComparison.Ordinal);
        _rules.Showed(name);

        // In a set one looks out of the town's own height, not from the floor of the set.
        _viewFoot = _set is { isAboveSea: true } ? _set.Transform.Position.Y : _set != null ? _builtAt : Middle().Y;
        (_viewed, _camera.FieldOfView, _camera.LookAt, _camera.SoftBeyond, _aim) = (0f, _view.Lens, null, 0f, Quaternion.Identity);
        _camera.Object.SetActive(true);
        if (name == Widest)
        {
            ComeToPeople(_view);
        }

        LookAboveWords(_view);
        Glide();
        if (name == Widest && ViewMissesSpeaker)
        {
            TakeIn(_view);
        }

        if (_viewShowsSet)
        {
            SendPassersOn(_actors);
        }
        else
        {
            HideHeadless();
        }

        foreach (StageActor actor in _actors)
        {
            // Profiles become faces here too, but nobody turns round to a lens behind him.
            Vector3 toLens = Maths.Normalize(Maths.Level(_camera.Transform.Position - actor.Eyes));
            actor.LookAside = Vector3.Zero;
            actor.LookAside = Vector3.Dot(toLens, actor.Look) is > BehindHim and < FullFace ? toLens * OpenLookOf(actor) : Vector3.Zero;
            actor.SettleLook();
            actor.SettleArms();
            actor.Light(_camera.Transform.Position);
        }

        return true;
    }

    /// <summary>Whoever looks out over the town doesn't see that the set has no ground below it. The widest picture and those of its things show the set itself.</summary>
    private void ShowSet(bool shows)
    {
        if (_set == null)
        {
            return;
        }

        _parts.Clear();
        _set.Object.GetAllBelow(_parts);
        _parts.ForEach(part => part.Enabled = shows && !_hidden.Contains(part));
        _actors.ForEach(actor => actor.Hide(!shows));
    }

    /// <summary>Whoever is small in the widest picture, over much empty ground, comes nearer: the lens narrows about those who talk as far as they all stay in it.</summary>
    private void ComeToPeople(TalkView view)
    {
        // A head's share of the picture's height: what it should be, and below what one sees a place and not people.
        const float Head = 0.24f, Wanted = 0.078f, Place = 0.036f, Narrowest = 0.68f, Hair = 0.2f;

        // Shares of half the picture, within which they stay. Feet may be behind the words.
        const float Aside = 0.82f, Above = 0.8f, Below = 0.85f;
        Vector3 lens = Vector3.UnitY * _viewFoot + Maths.Level(_set?.Walked ?? Vector3.Zero) + (view.Seconds > 0f ? view.To : view.From);
        Quaternion toLens = Quaternion.Conjugate(Maths.Look(view.On - (view.Seconds > 0f ? view.To : view.From)));
        float halfHigh = HalfHigh, halfWide = HalfWide, largest = 0f;
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (StageActor actor in _actors)
        {
            Vector3 eyes = Vector3.Transform(actor.Eyes - lens, toLens), feet = Vector3.Transform(actor.Transform.Position - lens, toLens);
            if (actor.Figure.Presence <= 0f)
            {
                continue;
            }

            if (eyes.Z < 0.5f || feet.Z < 0.5f || MathF.Abs(eyes.X) > eyes.Z * halfWide || MathF.Abs(eyes.Y) > eyes.Z * halfHigh)
            {
                return;
            }

            largest = MathF.Max(largest, Head / (2f * halfHigh * eyes.Z));
            low = Vector2.Min(low, new Vector2((eyes.X - Hair) / eyes.Z, MathF.Max(feet.Y / feet.Z, -halfHigh)));
            high = Vector2.Max(high, new Vector2((eyes.X + Hair) / eyes.Z, (eyes.Y + Hair) / eyes.Z));
        }

        Vector2 size = high - low;
        float share = MathF.Max(MathF.Max(largest / Wanted, Narrowest), MathF.Max(size.X / (2f * Aside * halfWide), size.Y / ((Above + Below) * halfHigh)));
        if (largest < Place || share >= 1f)
        {
            return;
        }

        (halfHigh, halfWide) = (halfHigh * share, halfWide * share);
        float right = MathF.Min(MathF.Max(0f, high.X - Aside * halfWide), low.X + Aside * halfWide), up = MathF.Min(MathF.Max(0f, high.Y - Above * halfHigh), low.Y + Below * halfHigh);
        _camera.FieldOfView = 2f * MathF.Atan(halfHigh) * Maths.RadiansToDegrees;
        _aim = Maths.Look(new Vector3(right, up, 1f));
    }

    /// <summary>Where there was no room for everybody where the widest picture looks, it turns and widens until they are in it.</summary>
    private void TakeIn(TalkView view)
    {
        const float Widened = 66f;
        (Quaternion aim, float lens) = (_aim, _camera.FieldOfView);
        _finder.FrameAll(_camera.Transform.Position, _actors, _camera);
        Vector3 from = view.Seconds > 0f ? view.To : view.From;
        _aim = Quaternion.Conjugate(Maths.Look(view.On - from)) * _camera.Transform.Rotation;
        if (_camera.FieldOfView > Widened || ViewMissesSpeaker)
        {
            (_aim, _camera.FieldOfView) = (aim, lens);
        }

        Glide();
    }

    /// <summary>Whoever speaks in a view that was chosen by hand isn't behind his own words: the lens sinks as far as all heads stay in the picture.</summary>
    private void LookAboveWords(TalkView view)
    {
        const float Hair = 0.22f, Chin = 0.14f, Rim = 0.95f, Aside = 0.95f;
        if (_row is not { Kind: TalkRowKind.Say } row || ActorOf(row.Who) is not { Figure.Presence: > 0f } speaker)
        {
            return;
        }

        Vector3 from = view.Seconds > 0f ? view.To : view.From, lens = Vector3.UnitY * _viewFoot + Maths.Level(_set?.Walked ?? Vector3.Zero) + from;
        Quaternion toLens = Quaternion.Conjugate(Maths.Look(view.On - from) * _aim);
        float halfHigh = HalfHigh, halfWide = HalfWide, room = halfHigh, hidden = 0f;
        foreach (StageActor actor in _actors)
        {
            Vector3 eyes = Vector3.Transform(actor.Eyes - lens, toLens);
            if (eyes.Z > 0.1f && actor.Figure.Presence > 0f && MathF.Abs(eyes.X) < Aside * eyes.Z * halfWide && MathF.Abs(eyes.Y) < eyes.Z * halfHigh)
            {
                room = MathF.Min(room, Rim * halfHigh - (eyes.Y + Hair) / eyes.Z);
                hidden = actor == speaker ? _finder.WordsTop * halfHigh - (eyes.Y - Chin) / eyes.Z : hidden;
            }
        }

        if (MathF.Min(hidden, room) is > 0f and var up)
        {
            _aim *= Maths.Turn(0f, MathF.Atan(up) * Maths.RadiansToDegrees);
        }
    }

    private void Glide()
    {
        if (!IsOn || _view is not { } view)
        {
            return;
        }

        _viewed += Time.FrameTime;
        // Whoever walks on has his picture with him.
        Vector3 foot = Vector3.UnitY * _viewFoot + Maths.Level(_set?.Walked ?? Vector3.Zero), from = Vector3.Lerp(view.From, view.To, view.Seconds > 0f ? Maths.SmoothStep(0f, 1f, Math.Clamp(_viewed / view.Seconds, 0f, 1f)) : 0f);
        _camera.Transform.Place(from + foot, Maths.Look(view.On - from) * _aim);
    }

    /// <summary>Puts things or animals in the middle of those who talk, with their front to the cameras.</summary>
    private void Bring(string template)
    {
        if (template.Length > 0 && Host.Assets.Get<Template>(template) is { } things)
        {
            _brought = World.Copy(things, null, Middle(), Maths.Turn(Maths.Yaw(_freeSide)), true);
        }
    }

    /// <summary>Puts what a view shows of another place there, as high above the player's feet as the view.</summary>
    private void PutAfar(TalkSet? place, float feet)
    {
        if (place != null && Host.Assets.Get<Template>(place.Template) is { } template)
        {
            _afar = World.Copy(template, null, place.At + Vector3.UnitY * feet, Maths.Turn(place.Yaw), true);
        }
    }

    /// <summary>Everybody comes for the scene, even the player: his own body waits outside.</summary>
    private bool Build(TalkSet place, PlayerManager player, List<Role> roles)
    {
        if (Host.Assets.Get<Template>(place.Template) is not { } template)
        {
            return false;
        }

        _builtAt = player.Transform.Position.Y;
        SceneObject built = World.Copy(template, null, place.At + Vector3.UnitY * _builtAt, Maths.Turn(place.Yaw), true);
        _set = built.GetBelow<StageSet>(true);
        if (_set == null || _set.marks.Count < roles.Count)
        {
            Log.Error($"[TalkStage] '{place.Template}' has no marks for {roles.Count}.");
            built.Destroy();
            _set = null;
            return false;
        }

        if (_set.isAboveSea)
        {
            built.Transform.Position = place.At;
        }

        _set.Settle();

        _marks.Clear();
        for (int i = 0; i < roles.Count; i++)
        {
            roles[i] = roles[i] with { Known = null };
            _marks.Add(_set.MarkOf(i));
        }

        _freeSide = built.Transform.Forward;
        return true;
    }
}
