using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>
/// The people on the graphics card, by name. They are read in the background and appear a few frames after they are first
/// asked for; who comes near gets a finer picture, and a whole one close by. Who wasn't seen for long makes room.
/// </summary>
public sealed class PersonShelf(string contentFolder, bool isDeveloper, Log log, GameClock clock) : IDisposable
{
    /// <summary>So many who are seen from afar are kept. Who came near has a picture that takes the place of three.</summary>
    private const int Room = 60, RoomOfNear = 3;

    /// <summary>So many whole pictures are kept, besides those of everybody who is close now: they are large. Room for them is there from the start.</summary>
    private const int FineRoom = 2;

    /// <summary>So long without a picture means that something covered the world, and that it may be another one now.</summary>
    private const double SecondsCovered = 0.5;

    private const int FirstFrames = 3;

    /// <summary>After so many seconds nobody remembers who somebody was, and how he looked from near by. Slow computers draw few pictures in that time.</summary>
    private const double LongSeconds = 8.0;

    /// <summary>Twice as far away a pixel covers twice as much; the metres give time to read his better picture.</summary>
    private const float NearTimes = 2f, NearAhead = 3f;

    /// <summary>Nearer than this nobody may be missing, whatever it costs: it is the player, or whoever talks to him.</summary>
    private const float NearEnoughToMiss = 6f;

    /// <summary>So near one sees each finger: after a cut to his hands nobody may stay rough.</summary>
    private const float FillsPicture = 1f;

    /// <summary>Only one picture at a time reaches the graphics card, so that more than these would just lie about until it is their turn.</summary>
    private const int MostAhead = 2;

    private readonly Dictionary<string, Place> _places = [];
    private long _time, _firstTime;
    private double _lastBegun = double.NegativeInfinity, _longAgo;
    private int _room, _exchanged, _refined;
    private bool _hasLoaded;

    /// <summary>Whether the next pictures are kept, and may take long.</summary>
    public bool IsKept { get; set; }

    /// <summary>Begins a frame: one person may move in, and people unseen for long move out.</summary>
    public void BeginFrame()
    {
        long begun = Effort.Begin();
        _time++;
        _hasLoaded = false;
        _exchanged = _refined = 0;
        if (IsKept || clock.RealNow - _lastBegun > SecondsCovered)
        {
            _firstTime = _time;
        }

        _lastBegun = clock.RealNow;
        _longAgo = _lastBegun - LongSeconds;
        string? oldest = null;
        Place? fine = null;
        int fineCount = 0, room = 0;
        foreach ((string id, Place place) in _places)
        {
            Exchange(place);
            room += place.Size;
            _exchanged += place.Other is { IsFaulted: false } ? 1 : 0;
            if (place.LastClose < _time - 1)
            {
                // Who went away before his whole picture had reached the graphics card doesn't keep it here.
                Drop(place.Finer);
                place.Finer = null;
                if (place.Shape is { HasWhole: true })
                {
                    fineCount++;
                    fine = fine == null || place.LastClose < fine.LastClose ? place : fine;
                }
            }

            _refined += place.Finer is { IsFaulted: false } ? 1 : 0;
            if (_time > _firstTime && _room > Room && place.IsTaken && place.LastSeen < _longAgo && (oldest == null || place.LastSeen < _places[oldest].LastSeen))
            {
                oldest = id;
            }
        }

        _room = room;
        if (fineCount > FineRoom)
        {
            fine!.Shape!.Coarsen();
        }

        if (oldest != null)
        {
            _places.Remove(oldest, out Place? place);
            place!.Dispose();
        }

        Effort.End(begun, "exchanging people");
    }

    /// <summary>
    /// After the first picture of another place: whoever was only in the last one goes at once, the longest unseen first, until
    /// there is room. One with each picture would leave the people of both places here.
    /// </summary>
    public void MakeRoom()
    {
        PersonShape.Reserve(FineRoom);
        int room = 0;
        foreach (Place place in _places.Values)
        {
            room += place.Size;
        }

        foreach ((string id, Place place) in _places.Where(one => one.Value.IsTaken && one.Value.LastSeen < _lastBegun).OrderBy(static one => one.Value.LastSeen).ToList())
        {
            if (room <= Room)
            {
                return;
            }

            room -= place.Size;
            _places.Remove(id);
            place.Dispose();
        }
    }

    /// <summary>Sends for somebody who will be seen soon, and holds up nobody for it.</summary>
    /// <param name="closeWithin">How near the eye can see the finest lines of his picture.</param>
    /// <param name="mayMoveIn">Whether there is time to give him to the graphics card.</param>
    /// <returns>Whether that was done.</returns>
    public bool Expect(string id, float distance, float closeWithin, bool mayMoveIn)
    {
        if (!_places.TryGetValue(id, out Place? place))
        {
            _places.Add(id, Send(id, distance >= closeWithin * NearTimes + NearAhead));
            return false;
        }

        if (!mayMoveIn || place.Coming is not { IsCompletedSuccessfully: true })
        {
            return false;
        }

        MoveIn(place);
        return true;
    }

    /// <summary>Sends for all that there is of somebody into whose face one looks now; <see cref="Await"/> holds up the picture until he is here.</summary>
    public void Call(string id)
    {
        if (!_places.TryGetValue(id, out Place? place))
        {
            _places.Add(id, place = Send(id, false));
        }

        if (place.Shape is { IsRough: true })
        {
            place.Other ??= Read(place.File, false);
        }
        else if (place.Other != null)
        {
            // He was to become rougher.
            Drop(place.Other);
            place.Other = null;
        }

        if (place is { Shape.IsFine: false, Finer: null })
        {
            place.Finer = ReadPicture(place.File);
        }

        (place.LastCalled, place.LastClose) = (_time, _time);
    }

    /// <summary>Nobody who was called is drawn roughly, not even in the first picture after a cut.</summary>
    public void Await(string id)
    {
        Place place = _places[id];
        if (place is { Coming: not null, Shape: null })
        {
            Find(id, 0f, false, out _);
        }

        if (place is { Shape.IsRough: true })
        {
            ((IAsyncResult)(place.Other ??= Read(place.File, false))).AsyncWaitHandle.WaitOne();
            Exchange(place);
        }
    }

    /// <summary>
    /// Whether nothing that somebody wears is still on its way: nobody is seen bald or half dressed. Asks for all of it with the
    /// first part, or the last one would be seen alone.
    /// </summary>
    public bool IsDressed(PersonFigure person, float distance, float closeWithin)
    {
        IReadOnlyList<SkinnedRenderer> parts = person.Parts;
        int count = person.IsInParts ? parts.Count : 0;
        bool isDressed = true;
        for (int i = 0; i < count; i++)
        {
            if (parts[i].Model is { Length: > 0 } model && !(_places.TryGetValue(model, out Place? place) && place.Coming == null)
                && Find(model, distance, closeWithin) == null && _places[model].Coming != null)
            {
                isDressed = false;
            }
        }

        return isDressed;
    }

    /// <summary>Somebody by his name; null while he is on his way, or where nobody has that name.</summary>
    /// <param name="closeWithin">How near the eye can see the finest lines of his picture.</param>
    public PersonShape? Find(string id, float distance, float closeWithin = 0f)
    {
        bool isNear = distance < closeWithin * NearTimes + NearAhead;
        long begun = Effort.Begin();
        PersonShape? shape = Find(id, distance, isNear, out Place place);
        Effort.End(begun, "fetching person", id);
        if (shape == null)
        {
            return null;
        }

        shape.IsClose = distance < closeWithin;
        place.LastNear = isNear ? _lastBegun : place.LastNear;
        place.CannotWait |= distance < FillsPicture;
        place.LastClose = shape.IsClose ? _time : place.LastClose;
        if (shape.IsRough ? isNear : place.LastNear < _longAgo && place.CanBeRough)
        {
            bool isDistant = !shape.IsRough, isAwaited = !isDistant && (_time < _firstTime + FirstFrames || distance < FillsPicture);
            if (place.Other == null && (isAwaited || _exchanged < MostAhead))
            {
                place.Other = Read(place.File, isDistant);
                _exchanged++;
            }

            if (isAwaited)
            {
                ((IAsyncResult)place.Other!).AsyncWaitHandle.WaitOne();
            }
        }
        else if (shape is { IsClose: true, IsFine: false })
        {
            Refine(shape, place);
        }

        return shape;
    }

    /// <summary>Puts the better or the rougher version of somebody in his place, before anybody is drawn.</summary>
    private void Exchange(Place place)
    {
        if ((_hasLoaded && !IsKept && !place.CannotWait && place.LastCalled != _time) || place is not { Other.IsCompletedSuccessfully: true, Shape: { } shape })
        {
            return;
        }

        _hasLoaded = true;
        place.Shape = new PersonShape(place.Other.Result, shape.Model);
        place.Other = null;
        place.CannotWait = false;
        shape.Dispose();
    }

    private void Refine(PersonShape shape, Place place)
    {
        bool isFirst = _time < _firstTime + FirstFrames || place.LastCalled == _time;
        if (place.Finer == null)
        {
            if (!isFirst && _refined >= MostAhead)
            {
                return;
            }

            place.Finer = ReadPicture(place.File);
            _refined++;
        }

        if (isFirst)
        {
            ((IAsyncResult)place.Finer).AsyncWaitHandle.WaitOne();
        }

        while (place.Finer is { IsCompletedSuccessfully: true } pixels && (isFirst || !_hasLoaded))
        {
            _hasLoaded = true;
            if (!shape.HasRoom)
            {
                LeaveRoom();
            }

            shape.Refine(pixels.Result);
            if (shape.IsFine)
            {
                pixels.Result.Dispose();
                place.Finer = null;
            }
        }
    }

    /// <summary>Takes the whole picture from whoever was close the longest time ago and isn't now.</summary>
    private void LeaveRoom()
    {
        Place? last = null;
        foreach (Place place in _places.Values)
        {
            last = place is { Shape.HasWhole: true } && place.LastClose < _time - 1 && !(last?.LastClose <= place.LastClose) ? place : last;
        }

        last?.Shape!.Coarsen();
    }

    private PersonShape? Find(string id, float distance, bool isNear, out Place found)
    {
        if (!_places.TryGetValue(id, out Place? place))
        {
            _places.Add(id, place = Send(id, !isNear));
        }

        found = place;
        place.LastSeen = _lastBegun;
        if (place.Coming == null)
        {
            return place.Shape;
        }

        // The first pictures of a place show everybody; nobody minds a longer frame then.
        bool isAwaited = _time < _firstTime + FirstFrames || distance < NearEnoughToMiss;
        if (isAwaited)
        {
            ((IAsyncResult)place.Coming).AsyncWaitHandle.WaitOne();
        }

        if (!place.Coming.IsCompleted || _hasLoaded && !isAwaited)
        {
            return null;
        }

        _hasLoaded = true;
        if (place.Coming.IsCompletedSuccessfully)
        {
            MoveIn(place);
        }
        else
        {
            log.Error($"[PersonShelf] There is no person '{id}' to draw: {place.Coming.Exception!.InnerException!.Message}");
            place.Shape = isDeveloper ? new PersonShape(StandInPerson.Make(id)) : null;
            place.Coming = null;
        }

        return place.Shape;
    }

    private static void MoveIn(Place place)
    {
        place.Shape = new PersonShape(place.Coming!.Result);
        place.CanBeRough = place.Shape is { IsFine: false };
        place.Coming = null;
    }

    private Place Send(string id, bool isDistant)
    {
        string file = AnimalFiles.ModelFile(contentFolder, id);
        return new Place { File = file, Coming = Read(file, isDistant), LastSeen = clock.RealNow };
    }

    // Methods of their own: what a task captures takes memory at the start of the method, even where no task begins.
    private static Task<PreparedPerson> Read(string file, bool isDistant) => Task.Run(() => PreparedPerson.Load(file, isDistant));

    private static Task<PreparedTexture> ReadPicture(string file) => Task.Run(() =>
    {
        PersonModel model = PersonModel.LoadPicture(file);
        return PreparedTexture.Paint(model.PictureSize, model.PictureSize, false, pixels => model.CopyPicture(pixels));
    });

    /// <summary>A picture that nobody waits for any more has up to four megabytes, and would stay until the next collection.</summary>
    private static void Drop(Task<PreparedTexture>? picture) =>
        picture?.ContinueWith(static read => read.Result.Dispose(), CancellationToken.None, TaskContinuationOptions.OnlyOnRanToCompletion, TaskScheduler.Default);

    private static void Drop(Task<PreparedPerson>? person) =>
        person?.ContinueWith(static read => read.Result.Picture.Dispose(), CancellationToken.None, TaskContinuationOptions.OnlyOnRanToCompletion, TaskScheduler.Default);

    public void Dispose()
    {
        foreach (Place place in _places.Values)
        {
            place.Dispose();
        }
    }

    private sealed class Place
    {
        public required string File;
        public Task<PreparedPerson>? Coming;
        public PersonShape? Shape;
        public Task<PreparedTexture>? Finer;

        /// <summary>The same person for another distance.</summary>
        public Task<PreparedPerson>? Other;
        public bool CanBeRough;

        /// <summary>He fills the picture: his better version comes before its turn.</summary>
        public bool CannotWait;

        /// <summary>The moments of those pictures.</summary>
        public double LastSeen, LastNear = double.NegativeInfinity;

        /// <summary>The numbers of those pictures.</summary>
        public long LastClose, LastCalled;

        /// <summary>Where nobody has that name, that is worth remembering and takes no room.</summary>
        public bool IsTaken => Shape != null || Coming != null;

        public int Size => Shape is { IsRough: false } ? RoomOfNear : 1;

        public void Dispose()
        {
            Shape?.Dispose();
            Drop(Coming);
            Drop(Other);
            Drop(Finer);
        }
    }
}
